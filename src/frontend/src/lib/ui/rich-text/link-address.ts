const SCHEMES = ['http', 'https', 'mailto', 'tel'];

/** Whether a link may lead there. Addresses within the same site or text have no scheme. */
export function isLinkAllowed(address: string): boolean {
  // Browsers pass over blanks and control characters within a scheme.
  const scheme = /^([a-z][a-z\d+.-]*):/i.exec(address.replace(/[\s\p{C}]/gu, ''))?.[1];
  return !scheme || SCHEMES.includes(scheme.toLowerCase());
}
