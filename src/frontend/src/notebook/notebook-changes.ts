import { failWith } from '#lib/server/explain-failure.js';
import type { NotebookPage } from '#shared/notebook/notebook.js';
import { type FolderNames, isWithin, locationOf } from './locations.js';
import type { Notebook } from './notebook.js';
import { askNotebook, type Location, pagePath, reloadTree } from './notebook-requests.js';

// What the user changes of folders and pages as a whole. All of these reject with words for the user.

type Folder = { id: string; name: string };

export function createFolder(notebook: Notebook, domainName: string): Promise<void> {
  const { profileId } = notebook;
  return explained('Failed to create folder', async () => {
    await send(notebook, 'POST', '/domains', { failure: 'Create failed', body: { profileId, domainName } });
  });
}

export function createSubfolder(notebook: Notebook, folder: Folder, name: string): Promise<void> {
  const { profileId } = notebook;
  return explained('Failed to create subfolder', async () => {
    const body = { profileId, domainName: folder.name, subdomainName: name };
    await send(notebook, 'POST', '/domains', { failure: 'Create failed', body });
  });
}

/** A second name stands for a subfolder. */
export function renameFolder(
  notebook: Notebook,
  id: string,
  names: FolderNames,
  name: string,
): Promise<void> {
  const { profileId } = notebook;
  const [, subfolder] = names;
  const path = `/domains/${encodeURIComponent(id)}`;
  const failure = subfolder === undefined ? 'Failed to rename domain' : 'Failed to rename subdomain';
  const onDone = () => notebook.followRename(names, name);
  return explained(failure, async () => {
    if (subfolder === undefined) {
      await send(notebook, 'PUT', `${path}/rename`, { failure, body: { profileId, newName: name }, onDone });
    } else {
      const body = { profileId, oldSubdomainName: subfolder, newSubdomainName: name };
      await send(notebook, 'PUT', `${path}/subdomains/rename`, { failure, body, onDone });
    }
  });
}

/** Whether programs outside are told of what lies in it. */
export function shareFolder(notebook: Notebook, id: string, isShared: boolean): Promise<void> {
  const { profileId } = notebook;
  const failure = 'Failed to change who sees the folder';
  return explained(failure, async () => {
    const path = `/domains/${encodeURIComponent(id)}/privacy`;
    await send(notebook, 'PUT', path, { failure, body: { profileId, isPrivate: !isShared } });
  });
}

/** With all its pages. A second name stands for a subfolder. */
export function deleteFolder(notebook: Notebook, id: string, names: FolderNames): Promise<void> {
  const { profileId, state } = notebook;
  const subfolder = names[1] === undefined ? '' : `/subdomains/${encodeURIComponent(names[1])}`;
  const path = `/domains/${encodeURIComponent(id)}${subfolder}?profileId=${encodeURIComponent(profileId)}`;
  const nowhere = locationOf(profileId, []);
  const onDone = () => {
    notebook.dropPages((page) => isWithin(page.read().breadcrumb, names), nowhere);
    const { open, location } = state.getState();
    // The next new page would bring the folder back.
    if (isWithin(location, names)) notebook.setLocation(open?.read().breadcrumb ?? nowhere);
  };
  return explained('Failed to delete', () =>
    send(notebook, 'DELETE', path, { failure: 'Delete failed', onDone }),
  );
}

/** `location` is where the user is afterwards if it was the open page. */
export function deletePage(notebook: Notebook, pageId: string, location: Location): Promise<void> {
  const path = pagePath(notebook.profileId, pageId);
  const onDone = () => notebook.dropPages((page) => page.id() === pageId, location);
  return explained('Failed to delete', () =>
    send(notebook, 'DELETE', path, { failure: 'Delete failed', onDone }),
  );
}

export function movePage(notebook: Notebook, pageId: string, to: Location): Promise<void> {
  const body = { profileId: notebook.profileId, newDomain: to.domain, newSubdomain: to.subdomain };
  const onDone = ({ breadcrumb }: NotebookPage) => {
    const { open } = notebook.state.getState();
    if (open?.id() !== pageId) return;
    open.adjust((page) => ({ ...page, breadcrumb }));
    notebook.setLocation(breadcrumb);
  };
  return explained('Failed to move page', async () => {
    const path = `/pages/${encodeURIComponent(pageId)}/move`;
    await send(notebook, 'POST', path, { failure: 'Move failed', body, onDone });
  });
}

type Change<T> = {
  failure: string;
  body?: unknown;
  /** Runs before the next save leaves. */
  onDone?: (answer: T) => void;
};

async function send<T>(
  { kind }: Notebook,
  method: 'POST' | 'PUT' | 'DELETE',
  path: string,
  { failure, body, onDone }: Change<T>,
): Promise<T> {
  // A late save would bring back what was deleted or renamed.
  const answer = await kind.queue.runAlone(async () => {
    const answer = await askNotebook<T>(path, { method, failure, body });
    onDone?.(answer);
    return answer;
  });
  await reloadTree();
  return answer;
}

/** Rejects with what was tried and the reason, as in "Failed to create folder: The disk is full". */
function explained<T>(attempted: string, work: () => Promise<T>): Promise<T> {
  return work().catch((error) => {
    console.error(`${attempted}:`, error);
    return failWith(attempted)(error);
  });
}
