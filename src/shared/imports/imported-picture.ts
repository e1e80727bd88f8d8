import { listOf, recordOf, textOf } from '../values/unknown-values.js';

/** A picture of an imported message, by the name under which the import has put it aside. */
export type ImportedPicture = { name: string; width: number; height: number };

/** The pictures of a stored message, from its `data`. */
export function listImportedPictures(data: unknown): ImportedPicture[] {
  return listOf(recordOf(data).imageRefs).map((ref) => {
    const { id, filename, width, height } = recordOf(ref);
    // Older imports have kept the address: "sediment://file_0a1b".
    const name = (textOf(id) || textOf(filename)).replace(/^[a-z][a-z0-9+.-]*:\/\//i, '');
    return { name, width: Number(width) || 0, height: Number(height) || 0 };
  });
}
