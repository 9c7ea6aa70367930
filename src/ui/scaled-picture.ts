/** A picture as JPEG that fits into a square of this side; one that fits already keeps its size. */
export const scaledPicture = (file: Blob, side: number): Promise<Blob> =>
  drawn(file, 'image/jpeg', (width, height) => side / Math.max(width, height));

/**
 * A small copy that fills a square of this side on this device, sharp and still transparent. A picture that is small enough
 * already keeps its size.
 */
export const thumbnailOf = (picture: Blob, side: number): Promise<Blob> =>
  drawn(picture, 'image/png', (width, height) => side / Math.min(width, height));

/** Uses an element, because only there all browsers turn photos the right way up. */
async function drawn(
  file: Blob,
  type: 'image/jpeg' | 'image/png',
  scaleOf: (width: number, height: number) => number,
): Promise<Blob> {
  const address = URL.createObjectURL(file);
  const canvas = document.createElement('canvas');
  try {
    const picture = new Image();
    picture.src = address;
    await picture.decode();
    const scale = Math.min(1, scaleOf(picture.naturalWidth, picture.naturalHeight));
    if (scale === 1 && type === 'image/png') return file;
    canvas.width = Math.max(1, Math.round(picture.naturalWidth * scale));
    canvas.height = Math.max(1, Math.round(picture.naturalHeight * scale));
    const context = canvas.getContext('2d');
    if (!context) throw new Error('No room to scale a picture');
    context.imageSmoothingQuality = 'high';
    if (type === 'image/jpeg') {
      // What is transparent would turn black.
      context.fillStyle = 'white';
      context.fillRect(0, 0, canvas.width, canvas.height);
    }
    context.drawImage(picture, 0, 0, canvas.width, canvas.height);
    const scaled = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, 0.85));
    if (!scaled) throw new Error('The picture could not be scaled');
    return scaled;
  } finally {
    URL.revokeObjectURL(address);
    // Some phones keep the memory of a canvas for minutes otherwise.
    canvas.width = 0;
    canvas.height = 0;
  }
}
