interface FileChoice {
  /** As in `accept`: "image/*". */
  readonly kind: string;
  /** Opens the camera at once, if the device has one. The user can't choose a file then. */
  readonly camera?: boolean;
}

/** Whether the browser can open the camera for a photo. Others would ask for a file instead. */
export const takesPhotos = (): boolean => 'capture' in HTMLInputElement.prototype;

/** Lets the user choose one file; null when they don't. Browsers allow it in a tap only. */
export function chooseFile({ kind, camera = false }: FileChoice): Promise<File | null> {
  const field = document.createElement('input');
  field.type = 'file';
  field.accept = kind;
  if (camera) field.setAttribute('capture', 'environment');
  field.hidden = true;
  // Some phones forget a field that stands nowhere while the camera is open.
  document.body.append(field);
  return new Promise<File | null>((resolve) => {
    field.addEventListener('change', () => resolve(field.files?.[0] ?? null));
    field.addEventListener('cancel', () => resolve(null));
    field.click();
  }).finally(() => field.remove());
}
