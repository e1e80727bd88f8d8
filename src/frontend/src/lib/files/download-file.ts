/** Hands a file to the user, who finds it where the browser keeps downloads. Gives the words that tell them so. */
export function downloadFile(file: Blob, fileName: string): string {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = fileName;
  link.click();
  URL.revokeObjectURL(address);
  return `It is among your downloads: ${fileName}`;
}
