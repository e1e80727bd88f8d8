import { join, relative } from 'node:path';
import { PICTURE_NAME } from '#shared/values/picture-type.js';
import { findNamedPictures, listFilesWithin, type StoredPicture } from './named-pictures.js';
import { IMPORTED_PICTURES, KEPT_PICTURES } from './picture-folders.js';

/** By the names that pages and pieces of writing give to their pictures. The others are files of the user's own. */
const OWN_NAME = /^(?:notebook_|imported_|writing-)[\w-]+\.\w+$/;
/** In texts, names are found by the endings of pictures: of an icon, nobody could tell whether one shows it. */
const isOwnPicture = (name: string) => OWN_NAME.test(name) && PICTURE_NAME.test(name);

type DeletedFiles = { projectId: string; source: string };

/**
 * The pictures that were put into the profile for texts and memories of which none names them, from its folder on. Null where
 * nobody can tell. Reads every text, as does the next one, so both are for workers.
 */
export function listUnusedPictures(profileDir: string): string[] | null {
  return unlessUnreadable(() => {
    const pictures: StoredPicture[] = [
      ...listPictures(join(profileDir, 'files/images')).flatMap(({ path, name }) =>
        isOwnPicture(name) ? { path } : [],
      ),
      ...listPictures(join(profileDir, KEPT_PICTURES)).map(({ path, name }) => ({
        path,
        projectId: name.split('/', 1)[0],
      })),
      ...[IMPORTED_PICTURES, `profile/${IMPORTED_PICTURES}`].flatMap((folder) =>
        listPictures(join(profileDir, folder)).map(({ path }) => ({ path, isImported: true })),
      ),
    ];
    const named = findNamedPictures(profileDir, pictures);
    return pictures.flatMap((picture) =>
      named.has(picture) ? [] : toPortable(relative(profileDir, picture.path)),
    );
  });
}

/**
 * The pictures in the files of a deleted project, from their folder on, that other texts name; all where nobody can tell.
 * What lies aside of deleted projects does not count.
 */
export function listShownPictures(profileDir: string, { projectId, source }: DeletedFiles): string[] {
  const pictures = listPictures(source)
    .filter(({ name }) => PICTURE_NAME.test(name))
    .map((picture) => ({ ...picture, projectId }));
  const aside = [
    source,
    join(profileDir, 'projects/.recovery'),
    join(profileDir, 'memories/.graph-recovery'),
  ];
  const named = unlessUnreadable(() => findNamedPictures(profileDir, pictures, aside));
  return [...(named ?? pictures)].map(({ name }) => name);
}

/** Without small copies of them, and what else programs hide. */
function listPictures(folder: string): { path: string; name: string }[] {
  return Array.from(listFilesWithin(folder), (path) => ({
    path,
    name: toPortable(relative(folder, path)),
  })).filter(({ name }) => !/(?:^|\/)\./.test(name));
}

const toPortable = (path: string) => path.replaceAll('\\', '/');

/** A worker that fails would have its work done again, while requests wait. */
function unlessUnreadable<Result>(look: () => Result): Result | null {
  try {
    return look();
  } catch {
    return null;
  }
}
