/** Whether a link shows nothing but its own address, which Markdown then links by itself. */
export function isAddressOf(text: string, href: string): boolean {
  if (/[\s<>]/.test(text)) return false;
  const address = encodeAddress(text);
  if (/^https?:\/\//i.test(text)) return address === href;
  return text.startsWith('www.')
    ? href === `http://${address}`
    : text.includes('@') && href === `mailto:${address}`;
}

export function writeTarget(address: string, title: string | null): string {
  const isPlain = /^[^\s()<>]*(?:\([^\s()<>]*\)[^\s()<>]*)*$/.test(address);
  const target = isPlain ? encodeAddress(address) : `<${address.replace(/[<>\\]/g, '\\$&')}>`;
  return title ? `${target} "${title.replace(/["\\]/g, '\\$&')}"` : target;
}

/** Writes an address as every reader of Markdown would, so that it stays the same from then on. */
function encodeAddress(address: string): string {
  try {
    return encodeURI(address).replace(/%25/g, '%');
  } catch {
    // The address has half a character in it, such as half of an emoji, which cannot be encoded.
    return address;
  }
}
