/** The identifier that a display name suggests: "Alice Smith" gives `alice-smith`. May be empty. */
export function slugFromName(name: string): string {
  return name
    .trim()
    .replace(/[^A-Za-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .toLowerCase();
}
