import { errorMessage } from '#shared/values/unknown-values.js';

/** The file's content as an address that holds it. */
export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error(`The file cannot be read: ${errorMessage(reader.error)}`));
    reader.readAsDataURL(file);
  });
}
