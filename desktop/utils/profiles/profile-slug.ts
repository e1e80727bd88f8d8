import { randomBytes } from 'node:crypto';

/** The identifier that a display name suggests: "Alice Smith" gives `alice-smith`. May be empty. */
export function slugFromName(name: string): string {
  return name
    .trim()
    .replace(/[^A-Za-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .toLowerCase();
}

/** Letters, digits, underscores and hyphens, each equally likely. */
export function randomUrlSafeText(length: number): string {
  return randomBytes(length).toString('base64url').slice(0, length);
}
