/** The image that a data URL holds; null for all other addresses. */
export function readDataUrl(address: string): File | null {
  const [, type = '', base64 = ''] = /^data:(image\/[\w.+-]+);base64,(.*)$/is.exec(address) ?? [];
  try {
    const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0));
    return bytes.length > 0
      ? new File([bytes], `image.${type.split('/')[1]!.split('+')[0]}`, { type })
      : null;
  } catch {
    // The address says that it holds an image, but that cannot be read.
    return null;
  }
}
