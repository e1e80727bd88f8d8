import type { Location } from './notebook-requests.js';

/** Any of a notebook's folders, from the outermost name to the innermost. */
export type FolderNames = readonly string[];

export function namesOf({ domain, subdomain, path = [] }: Location): FolderNames {
  return domain ? [domain, ...(subdomain ? [subdomain, ...path] : [])] : [];
}

export function locationOf(identity: string, [domain = '', subdomain, ...path]: FolderNames): Location {
  return {
    identity,
    domain,
    ...(subdomain !== undefined && { subdomain }),
    ...(path.length > 0 && { path }),
  };
}

/** Names may hold any sign, so none can part them. */
export function keyOf(names: FolderNames): string {
  return JSON.stringify(names);
}

export function isWithin(location: Location, folder: FolderNames): boolean {
  const names = namesOf(location);
  return folder.every((name, index) => names[index] === name);
}

export function isSamePlace(one: Location, other: Location): boolean {
  return (
    keyOf([one.domain, one.subdomain ?? '', ...(one.path ?? [])]) ===
    keyOf([other.domain, other.subdomain ?? '', ...(other.path ?? [])])
  );
}

/** The same place once a folder around it has got another name. */
export function withRenamed(location: Location, folder: FolderNames, name: string): Location {
  if (!isWithin(location, folder)) return location;
  return folder.length === 1 ? { ...location, domain: name } : { ...location, subdomain: name };
}

/** Each row below "Decisions" would begin with "Decision:", and leave no room for what it is about. */
export function withoutFolder(title: string, [folder]: FolderNames): string {
  return (folder === 'Decisions' && title.replace(/^Decision:\s+/, '')) || title;
}
