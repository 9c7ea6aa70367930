/** A picture made small enough for its place, or the picture itself when it is. */
export async function makeThumbnail(picture: Blob, side: number): Promise<Blob> {
  const image = await createImageBitmap(picture);
  try {
    const scale = Math.min(side / image.width, side / image.height);
    if (!(scale < 1)) return picture;
    const canvas = document.createElement('canvas');
    canvas.width = Math.max(1, Math.round(image.width * scale));
    canvas.height = Math.max(1, Math.round(image.height * scale));
    const context = canvas.getContext('2d');
    if (!context) return picture;
    context.imageSmoothingQuality = 'high';
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    return await new Promise((resolve) => canvas.toBlob((small) => resolve(small ?? picture), 'image/png'));
  } finally {
    image.close();
  }
}
