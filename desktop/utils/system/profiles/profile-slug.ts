import { isReservedDeviceName } from '#base/paths/path-names.js';

/**
 * The identifier that a display name suggests: "Alice Smith" gives `alice-smith`. Empty where no folder can have it, as for
 * "日本", or for "Con", a name that Windows keeps to itself.
 */
export function slugFromName(name: string): string {
  const slug = name
    .trim()
    .replace(/[^A-Za-z0-9_-]+/g, '-')
    .replace(/^-+|-+$/g, '')
    .toLowerCase();
  return isReservedDeviceName(slug) ? '' : slug;
}
