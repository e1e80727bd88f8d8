/*
 * Creates, changes, moves, deletes and lists the pages of a profile's notebook, where a page is a
 * record in the index plus a text of its own. New pages get their text first and their record
 * second, so that the index names no page whose text was never written. Methods that write get the
 * notebook from `require`, which throws for an unknown profile, while those that read use `find`
 * and answer with null or something empty. A move is an update of the breadcrumb alone.
 */
import type { Clock } from '#base/clock/clock.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { generateSafePathId } from '#base/paths/path-policy.js';
import { sortInSlices } from '#base/processes/work-slices.js';
import { JOURNAL } from '#shared/notebook/journal.js';
import type { NotebookBreadcrumb, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { errorMessage, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from '../../system/http/refusal.js';
import { addPlaces, findPlace } from './domain-records.js';
import { breadcrumbOf, compareNewestFirst, normalizePath, pickAllowedMeta } from './notebook-records.js';
import type { NewPage, NotebookManager, PageOrigin, PageUpdates } from './notebook-types.js';
import type { Notebook, ProfileNotebooks } from './profile-notebooks.js';

const BULK_GROUP_SIZE = 16;

type PageOperationsOptions = { notebooks: ProfileNotebooks; clock: Clock; newId?: () => string };

export function createPageOperations({
  notebooks,
  clock,
  newId = generateSafePathId,
}: PageOperationsOptions) {
  const createPage: NotebookManager['createPage'] = async (
    profileId,
    domain,
    subdomain,
    title,
    content = '',
    path = [],
    extraMeta = {},
  ) => {
    // A domain of blanks alone is refused too, since `buildPage` would trim it to nothing.
    if (!profileId || !textOf(domain).trim()) {
      throw new Refusal(400, 'Identity (profileId) and Domain are required');
    }
    if (!textOf(title).trim()) throw new Refusal(400, 'Page title is required');
    const notebook = notebooks.require(profileId);
    const entry = { domain, subdomain: subdomain ?? '', title, path };
    const page = buildPage(notebook, entry, extraMeta);
    // Before the index: if this fails, no record is left that points to a missing text.
    await notebook.files.createText(page.id, content);
    await addToIndex(notebook, [page], [page.breadcrumb]);
    return { ...page, content, tags: [] };
  };

  const createPagesBulk: NotebookManager['createPagesBulk'] = async (
    profileId,
    entries,
    { extraMeta = {} } = {},
  ) => {
    if (!profileId) throw new Error('Identity (profileId) is required');
    if (!Array.isArray(entries)) throw new Error('entries must be an array');
    const notebook = notebooks.require(profileId);
    const places: NotebookBreadcrumb[] = [];
    const errors: { title: string; error: string }[] = [];
    // Each entry catches its own failure, so one without a title lands in `errors` while the
    // others are still created.
    const pages = await mapInGroups(entries, BULK_GROUP_SIZE, async (entry) => {
      try {
        if (!textOf(entry.domain).trim() || !textOf(entry.title).trim()) {
          throw new Error('domain and title are required');
        }
        const page = buildPage(notebook, entry, extraMeta);
        places.push(page.breadcrumb);
        await notebook.files.createText(page.id, entry.content ?? '');
        return page;
      } catch (error) {
        errors.push({ title: textOf(entry.title).trim(), error: errorMessage(error) });
        return null;
      }
    });
    const created = pages.filter((page) => page !== null);
    // One change of the index for all entries. If it fails, `addToIndex` takes back the texts of
    // all of them and the whole call rejects, instead of filling `errors`.
    await addToIndex(notebook, created, places);
    return { created, errors };
  };

  const getPage: NotebookManager['getPage'] = async (profileId, pageId) => {
    const notebook = notebooks.find(profileId);
    const page = (await notebook?.index.read())?.pages.get(pageId);
    // The text is read only for a page that the index knows, so a text without a record is not
    // told.
    return notebook && page ? { ...page, content: await notebook.files.readText(pageId) } : null;
  };

  const updatePage: NotebookManager['updatePage'] = async (profileId, pageId, updates) => {
    const { files, index, ...notebook } = notebooks.require(profileId);
    const { title, content, baseHash, isRewritten, breadcrumb, tags } = updates;
    // Checked before anything is written, so that an update of an unknown page leaves no text
    // behind.
    if (!(await index.read()).pages.has(pageId)) throw new Refusal(404, 'Page not found');
    // Leaving the breadcrumb out keeps the old one, but null is refused: it is not undefined, and
    // has neither identity nor domain.
    if (breadcrumb !== undefined && !(breadcrumb?.identity && breadcrumb.domain?.trim())) {
      throw new Refusal(400, 'Identity and Domain are required when updating breadcrumb');
    }
    // An empty string is a new text as well; only undefined leaves the old one. As this comes
    // before the change of the index, a text that cannot be replaced leaves title, breadcrumb and
    // time as they were.
    if (content !== undefined) {
      await files.replaceText(pageId, { next: content, base: baseHash, isRewritten });
    }
    const text = content ?? (await files.readText(pageId));

    // The page is looked up once more within the change, since it may have been deleted while its
    // text was written. The list is then empty, and the update ends as for an unknown page.
    const { pages } = await index.change((records) => {
      const page = records.pages.get(pageId);
      const place = breadcrumb && findPlace(records, breadcrumb);
      return { pages: page ? [applyUpdates(page, { title, breadcrumb: place }, notebook.profileId)] : [] };
    });
    if (!pages[0]) {
      // Deleted meanwhile, and its text must not outlive it.
      await files.removeText(pageId);
      throw new Refusal(404, 'Page not found');
    }
    return { ...pages[0], content: text, ...(tags && { tags }) };
  };

  const deletePage: NotebookManager['deletePage'] = async (profileId, pageId) => {
    const { files, index } = notebooks.require(profileId);
    files.locateText(pageId);
    // Nobody deletes what is kept from them, and a page that is gone is no failure.
    if (isOutside() && !(await index.read()).pages.has(pageId)) return;
    // An unknown id makes an empty list, so deleting the same page twice does not fail here.
    await index.change(({ pages }) => ({ deletedPageIds: pages.has(pageId) ? [pageId] : [] }));
    // Nothing to do as a rule. Should the text still be there, the user has to hear of it.
    await files.removeText(pageId);
  };

  // An unknown profile or page gives an empty list here, and null in `readVersion`.
  const listVersions: NotebookManager['listVersions'] = async (profileId, pageId) => {
    const notebook = notebooks.find(profileId);
    const page = (await notebook?.index.read())?.pages.get(pageId);
    if (!notebook || !page) return [];
    return notebook.files.openVersions(pageId).list(await notebook.files.readText(pageId));
  };

  const readVersion: NotebookManager['readVersion'] = async (profileId, pageId, versionId) => {
    const notebook = notebooks.find(profileId);
    const page = (await notebook?.index.read())?.pages.get(pageId);
    return notebook && page ? notebook.files.openVersions(pageId).read(versionId) : null;
  };

  const listPages: NotebookManager['listPages'] = async (profileId, domain, subdomain, path = []) => {
    const records = await notebooks.find(profileId)?.index.read();
    // The wanted names are brought into the name form before they are compared with the stored
    // ones. Without a domain, pages of all domains pass. An undefined subdomain sets no condition,
    // whereas an empty one finds just the pages that have none.
    const wanted = { domain: domain && toNameForm(domain), subdomain: toNameForm(subdomain ?? '') };
    // An empty path sets no condition. Otherwise the whole path has to be the same, so pages
    // further down are left out. The separator keeps the parts apart: `['a', 'b']` is not taken
    // for `['ab']`.
    const wantedPath = path.length > 0 ? normalizePath(path).join('\0') : null;
    const found = Array.from(records?.pages.values() ?? []).filter(
      ({ breadcrumb }) =>
        (!domain || breadcrumb.domain === wanted.domain) &&
        (subdomain === undefined || (breadcrumb.subdomain ?? '') === wanted.subdomain) &&
        (wantedPath === null || (breadcrumb.path ?? []).join('\0') === wantedPath),
    );
    return sortInSlices(found, compareNewestFirst);
  };

  const readPages: NotebookManager['readPages'] = async (profileId) => {
    const records = await notebooks.find(profileId)?.index.read();
    return records?.pages ?? new Map();
  };

  // Hands over no path, and `applyUpdates` replaces the breadcrumb as a whole, so the page's
  // former path is not carried along. An unknown page or an empty domain is refused by
  // `updatePage`.
  const movePage: NotebookManager['movePage'] = (profileId, pageId, domain, subdomain) =>
    updatePage(profileId, pageId, { breadcrumb: breadcrumbOf(profileId, { domain, subdomain }) });

  // Only makes the record and stores nothing. What `pickAllowedMeta` lets through is spread last
  // and would win over the fields before it.
  function buildPage({ profileId }: Notebook, entry: NewPage, extraMeta: PageOrigin): NotebookPageMeta {
    // Taken once, so that both times are equal unless the entry brings its own `createdAt`.
    const now = currentTime();
    const { domain, subdomain = '', path } = entry;
    return {
      id: newId(),
      title: entry.title.trim(),
      breadcrumb: breadcrumbOf(profileId, { domain: domain.trim(), subdomain: subdomain.trim(), path }),
      createdAt: entry.createdAt ?? now,
      updatedAt: now,
      ...pickAllowedMeta(extraMeta),
    };
  }

  function applyUpdates(
    page: NotebookPageMeta,
    { title, breadcrumb }: PageUpdates,
    profileId: string,
  ): NotebookPageMeta {
    // Nobody but the user brings a page there from elsewhere.
    const isUsersOwn = breadcrumb?.domain === JOURNAL && page.breadcrumb.domain !== JOURNAL;
    // What was not given spreads nothing, and the old value stays. `updatedAt` changes with every
    // update, also when only the text is new: the search index compares it to learn which pages it
    // has to read again.
    return {
      ...page,
      ...(title !== undefined && { title: title.trim() }),
      ...(breadcrumb && { breadcrumb: breadcrumbOf(profileId, breadcrumb) }),
      ...(isUsersOwn && { isUsersOwn }),
      updatedAt: currentTime(),
    };
  }

  function currentTime(): string {
    return new Date(clock.now()).toISOString();
  }

  return {
    createPage,
    createPagesBulk,
    getPage,
    updatePage,
    deletePage,
    listVersions,
    readVersion,
    listPages,
    readPages,
    movePage,
  };
}

/**
 * Expects the texts of the pages to be written already. Records and folders go into one change,
 * and if that fails, the texts are removed again.
 */
async function addToIndex(
  { profileId, files, index }: Notebook,
  pages: NotebookPageMeta[],
  places: NotebookBreadcrumb[],
): Promise<void> {
  try {
    await index.change(({ domains }) => ({
      pages,
      domains: addPlaces(domains.values(), profileId, places),
    }));
  } catch (error) {
    // Nobody could find their texts any more.
    await Promise.allSettled(pages.map(({ id }) => files.removeText(id)));
    // The caller gets the error of the index: `allSettled` does not reject, so a text that cannot
    // be removed does not replace it.
    throw error;
  }
}
