import type { NotebookPage } from '#shared/notebook/notebook.js';
import { decodeAddress } from '#shared/texts/decode-address.js';
import { lettersOf } from '#shared/texts/same-name.js';
import { type FolderNames, namesOf } from './locations.js';
import { askNotebook, type Location } from './notebook-requests.js';

/**
 * The page to which the link of a note leads, such as "Boats/My%20canoe.md": imported notes name each other by their files.
 * Of several pages with this name, it is the one in the folder of the link, or else the nearest to the note.
 */
export async function findLinkedPage(
  profileId: string,
  address: string,
  from: Location,
): Promise<string | null> {
  const [file = '', ...folders] = decodeAddress(address.replace(/#.*/, ''))
    .split('/')
    .filter((name) => !/^\.{0,2}$/.test(name))
    .reverse();
  const title = file.replace(/\.md$/i, '').replace(/[-_]/g, ' ');
  const query = new URLSearchParams({ profileId, q: title, titleOnly: '1' });
  const pages = await askNotebook<NotebookPage[]>(`/pages/search?${query}`, { failure: 'Load failed' });
  const ranked = pages.flatMap(({ id, title: found, breadcrumb }) => {
    // An import takes the whole title of a note from its text, such as "What is it? A tale".
    if (!lettersOf(found).startsWith(lettersOf(title))) return [];
    const names = namesOf(breadcrumb);
    const rank = [
      countShared(folders, names.toReversed()),
      Number(lettersOf(found) === lettersOf(title)),
      countShared(namesOf(from), names),
    ];
    return [{ id, rank }];
  });
  const [best] = ranked.sort(
    (a, b) => a.rank.map((value, place) => b.rank[place]! - value).find(Boolean) ?? 0,
  );
  return best?.id ?? null;
}

/** How many names are the same from the beginning on. */
function countShared(names: FolderNames, others: FolderNames): number {
  const end = names.findIndex((name, place) => lettersOf(name) !== lettersOf(others[place] ?? ''));
  return end < 0 ? names.length : end;
}
