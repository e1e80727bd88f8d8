import { useState } from 'react';
import { type FolderNames, keyOf, namesOf } from '../locations.js';
import type { Location } from '../notebook-requests.js';

/** Which folders of the tree are open. Those around the place where the user is open by themselves. */
export function useExpanded(location: Location) {
  const [expanded, setAll] = useState(() => withFolders(new Set(), namesOf(location)));
  const [followed, setFollowed] = useState(location);
  if (location !== followed) {
    setFollowed(location);
    setAll(withFolders(expanded, namesOf(location)));
  }

  /** Whatever lies around a folder opens with it. */
  function setExpanded(names: FolderNames, isExpanded: boolean): void {
    setAll((known) => {
      if (isExpanded) return withFolders(known, names);
      const next = new Set(known);
      next.delete(keyOf(names));
      return next;
    });
  }

  return { expanded, setExpanded };
}

function withFolders(known: ReadonlySet<string>, names: FolderNames): ReadonlySet<string> {
  return new Set([...known, ...names.map((_, index) => keyOf(names.slice(0, index + 1)))]);
}
