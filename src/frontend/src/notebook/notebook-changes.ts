import type { NotebookPage } from '../../../shared/notebook.js';
import { failWith } from '../lib/explain-failure.js';
import { type FolderNames, isWithin, locationOf } from './locations.js';
import type { Notebook } from './notebook.js';
import { askNotebook, type Location, pagePath, reloadTree } from './notebook-requests.js';
import { betweenSaves } from './open-document.js';

// What the user changes of folders and pages as a whole. All of these reject with words for the user.

/** What Lumora writes for herself lies in a folder of this name, which has a screen of its own. */
export const JOURNAL = 'Journal';

type Folder = { id: string; name: string };

export function createFolder({ profileId }: Notebook, domainName: string): Promise<void> {
  return explained('Failed to create folder', async () => {
    refuseJournal(domainName);
    await send('POST', '/domains', { failure: 'Create failed', body: { profileId, domainName } });
  });
}

export function createSubfolder({ profileId }: Notebook, folder: Folder, name: string): Promise<void> {
  return explained('Failed to create subfolder', async () => {
    const body = { profileId, domainName: folder.name, subdomainName: name };
    await send('POST', '/domains', { failure: 'Create failed', body });
  });
}

/** Opens the new page, with the cursor in it. */
export async function createPage(notebook: Notebook, names: FolderNames, title: string): Promise<void> {
  const [domain, subdomain] = names;
  const body = { profileId: notebook.profileId, domain, subdomain, title, content: '' };
  const page = await explained('Failed to create page', () =>
    send<NotebookPage>('POST', '/pages', { failure: 'Create failed', body }),
  );
  await notebook.openPage(page.id, { isNew: true });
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
      refuseJournal(name);
      await send('PUT', `${path}/rename`, { failure, body: { profileId, newName: name }, onDone });
    } else {
      const body = { profileId, oldSubdomainName: subfolder, newSubdomainName: name };
      await send('PUT', `${path}/subdomains/rename`, { failure, body, onDone });
    }
  });
}

/** Whether programs outside are told of what lies in it. */
export function shareFolder({ profileId }: Notebook, id: string, isShared: boolean): Promise<void> {
  const failure = 'Failed to change who sees the folder';
  return explained(failure, async () => {
    const path = `/domains/${encodeURIComponent(id)}/privacy`;
    await send('PUT', path, { failure, body: { profileId, isPrivate: !isShared } });
  });
}

/** With all its pages. A second name stands for a subfolder. */
export function deleteFolder(notebook: Notebook, id: string, names: FolderNames): Promise<void> {
  const { profileId, state } = notebook;
  const subfolder = names[1] === undefined ? '' : `/subdomains/${encodeURIComponent(names[1])}`;
  const path = `/domains/${encodeURIComponent(id)}${subfolder}?profileId=${encodeURIComponent(profileId)}`;
  const nowhere = locationOf(profileId, []);
  const onDone = () => {
    notebook.dropPages((page) => isWithin(page.state.getState().breadcrumb, names), nowhere);
    const { open, location } = state.getState();
    // A page that is filed there would bring the folder back.
    if (isWithin(location, names)) notebook.setLocation(open?.state.getState().breadcrumb ?? nowhere);
  };
  return explained('Failed to delete', () => send('DELETE', path, { failure: 'Delete failed', onDone }));
}

/** `location` is where the user is afterwards if it was the open page. */
export function deletePage(notebook: Notebook, pageId: string, location: Location): Promise<void> {
  const path = pagePath(notebook.profileId, pageId);
  const onDone = () => notebook.dropPages(({ state }) => state.getState().id === pageId, location);
  return explained('Failed to delete', () => send('DELETE', path, { failure: 'Delete failed', onDone }));
}

export function movePage(notebook: Notebook, pageId: string, to: Location): Promise<void> {
  const body = { profileId: notebook.profileId, newDomain: to.domain, newSubdomain: to.subdomain };
  const onDone = ({ breadcrumb }: NotebookPage) => {
    const { open } = notebook.state.getState();
    if (open?.state.getState().id !== pageId) return;
    open.followRename(() => breadcrumb);
    notebook.setLocation(breadcrumb);
  };
  return explained('Failed to move page', async () => {
    const path = `/pages/${encodeURIComponent(pageId)}/move`;
    await send('POST', path, { failure: 'Move failed', body, onDone });
  });
}

type Change<T> = {
  failure: string;
  body?: unknown;
  /** Runs before the next save leaves. */
  onDone?: (answer: T) => void;
};

async function send<T>(
  method: 'POST' | 'PUT' | 'DELETE',
  path: string,
  { failure, body, onDone }: Change<T>,
): Promise<T> {
  const answer = await betweenSaves(async () => {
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

function refuseJournal(name: string): void {
  if (name === JOURNAL) {
    throw new Error(`“${JOURNAL}” is where Lumora keeps her journal. Choose another name.`);
  }
}
