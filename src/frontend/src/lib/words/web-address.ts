/** The site that an address leads to, for people to read. */
export function hostnameOf(address: string): string {
  return (URL.canParse(address) && new URL(address).hostname.replace(/^www\./, '')) || address;
}

/** The value if it is a web address, else null: a link to anything else could run a script. */
export function safeHttpUrl(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const address = value.trim();
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol) ? address : null;
}
