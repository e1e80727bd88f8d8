/*
 * Serves the notebook's pages over HTTP: listing, search, reading, writing, moving, old versions
 * and deletion. Handlers check the request, hand the work to `notebookManager` and send its result
 * as JSON. What cannot be done is thrown as a `Refusal`, whose status and text become the answer.
 * Creation, update and deletion call `recordChange` after the manager has succeeded, so a failed
 * write is not reported. Update and move share `keepFolder`, which has to run after the page is
 * stored because it takes the place from the stored page.
 */
import { Router } from 'express';
import { JOURNAL } from '#shared/notebook/journal.js';
import type { NotebookPage, PageUpdates } from '#shared/notebook/notebook.js';
import type { TextVersionAnswer, TextVersionList } from '#shared/texts/text-versions.js';
import { listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { breadcrumbOf, normalizePath } from '../../utils/knowledge/notebook/notebook-records.js';
import { forUserOnly } from '../../utils/system/http/for-user-only.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import {
  type NotebookRoutesContext,
  readCount,
  readQuery,
  requireProfile,
  requireTexts,
  sendList,
} from './notebook-requests.js';

export function createPageRoutes({ notebookManager, recordChange }: NotebookRoutesContext) {
  const router = Router();

  router.get('/notebook/pages', async (req, res) => {
    // `|| undefined` makes an empty parameter mean "do not filter", for example in
    // `?domain=Boats&subdomain=`.
    const domain = readQuery(req, 'domain') || undefined;
    const subdomain = readQuery(req, 'subdomain') || undefined;
    const { path } = req.query;
    // `path=A,B` gives two names. A repeated `path` is already a list and stays unsplit, so its
    // names may contain commas.
    const names = normalizePath(Array.isArray(path) ? path : textOf(path).split(','));
    const pages = await notebookManager.listPages(requireProfile(req), domain, subdomain, names);
    await sendList(res, pages);
  });

  // Has to be registered before `/notebook/pages/:pageId`, which would otherwise take "search" for
  // the id of a page.
  router.get('/notebook/pages/search', async (req, res) => {
    const profileId = requireProfile(req);
    const query = readQuery(req, 'q');
    if (!query) throw new Refusal(400, 'query (q) is required');
    const options = {
      titleOnly: ['1', 'true'].includes(textOf(req.query.titleOnly)),
      withoutJournal: req.query.withoutJournal === '1',
      limit: readCount(req, 'limit'),
      offset: readCount(req, 'offset'),
      timeBudgetMs: readCount(req, 'timeBudgetMs'),
    };
    const isCounted = req.query.counted === '1';
    // The chosen method is called without its object, so neither of the two may rely on `this`.
    const find = isCounted ? notebookManager.searchAllPages : notebookManager.searchPages;
    res.json(await find(profileId, query, options));
  });

  router.get('/notebook/pages/:pageId', async (req, res) => {
    const page = await notebookManager.getPage(requireProfile(req), req.params.pageId);
    if (!page) throw new Refusal(404, 'Page not found');
    res.json(page);
  });

  router.post('/notebook/pages', async (req, res) => {
    const { profileId, domain, title } = requireTexts(
      req,
      ['profileId', 'domain', 'title'],
      'profileId, domain, and title are required',
    );
    const { subdomain, content, path } = recordOf(req.body);
    // For callers outside, `isUsersOwn` is left out altogether. For others it is true just when
    // the trimmed domain is the journal, so blanks around the name make no difference.
    const page = await notebookManager.createPage(
      profileId,
      domain,
      textOf(subdomain),
      title,
      textOf(content),
      normalizePath(path),
      // Programs outside write into the journal that way.
      isOutside() ? {} : { isUsersOwn: domain.trim() === JOURNAL },
    );
    recordChange('notebook', `Created: ${domain}/${title}`, page.id);
    res.json(page);
  });

  router.put('/notebook/pages/:pageId', async (req, res) => {
    const { profileId } = requireTexts(req, ['profileId'], 'profileId is required');
    const { pageId } = req.params;
    // Runs before the manager is asked, so a field of the wrong type answers 400 even when the
    // page does not exist, and nothing has been written by then.
    const updates = readUpdates(req.body);
    const page = await notebookManager.updatePage(profileId, pageId, updates);
    // An update without a breadcrumb leaves the page where it was, so there is no folder to look
    // after.
    if (updates.breadcrumb) await keepFolder(profileId, page);
    recordChange('notebook', `Updated page ${pageId}`, pageId);
    res.json(page);
  });

  router.post('/notebook/pages/:pageId/move', async (req, res) => {
    const { profileId, newDomain } = requireTexts(
      req,
      ['profileId', 'newDomain'],
      'profileId and newDomain are required',
    );
    const newSubdomain = textOf(recordOf(req.body).newSubdomain);
    const page = await notebookManager.movePage(profileId, req.params.pageId, newDomain, newSubdomain);
    // Comes after the move, so a refused one, such as a move to a blank domain, leaves no new
    // folder behind.
    await keepFolder(profileId, page);
    res.json(page);
  });

  /** What the page was before somebody replaced it. Without an `id`, what there is. */
  router.get('/notebook/pages/:pageId/versions', forUserOnly, async (req, res) => {
    const [profileId, pageId] = [requireProfile(req), textOf(req.params.pageId)];
    const id = readQuery(req, 'id');
    if (!id) {
      const versions = await notebookManager.listVersions(profileId, pageId);
      res.json({ versions } satisfies TextVersionList);
      return;
    }
    const text = await notebookManager.readVersion(profileId, pageId, id);
    // Compares with null and not with any empty value: an old version may be the empty text, and
    // that is a valid answer.
    if (text === null) throw new Refusal(404, 'Version not found');
    res.json({ text } satisfies TextVersionAnswer);
  });

  router.delete('/notebook/pages/:pageId', async (req, res) => {
    await notebookManager.deletePage(requireProfile(req), req.params.pageId);
    // Also reached when the page was gone already, so repeating a request gives the same answer
    // and a second record.
    recordChange('notebook', `Deleted page ${req.params.pageId}`);
    res.json({ success: true });
  });

  /** The folder may have been renamed or deleted since it was chosen, and the tree shows no page of a missing one. */
  async function keepFolder(profileId: string, { breadcrumb }: NotebookPage): Promise<void> {
    const { domain, subdomain } = breadcrumb;
    // The domain comes first, since the subfolder is added to it by name.
    await notebookManager.getOrCreateDomain(profileId, domain);
    if (subdomain) await notebookManager.addSubdomain(profileId, domain, subdomain);
  }

  return router;
}

/** The fields that are there. One that holds something else than text would empty the page. */
function readUpdates(body: unknown): PageUpdates {
  const { title, content, baseHash, breadcrumb, tags } = recordOf(body);
  const updates: PageUpdates = {};
  for (const [name, value] of Object.entries({ title, content, baseHash })) {
    // A field that was not sent stays out of `updates`, while null goes on to the next check and
    // is refused: `{ content: null }` answers 400.
    if (value === undefined) continue;
    if (typeof value !== 'string') throw new Refusal(400, `${name} must be a text`);
    updates[name as 'title' | 'content' | 'baseHash'] = value;
  }
  // A breadcrumb replaces the place as a whole. A subfolder left out is not filled in here from
  // where the page is now.
  if (breadcrumb !== undefined) {
    const { identity, domain, subdomain, path } = recordOf(breadcrumb);
    const place = { domain: textOf(domain), subdomain: textOf(subdomain), path };
    updates.breadcrumb = breadcrumbOf(textOf(identity), place);
  }
  // Entries that are not text are dropped without a refusal, unlike a wrong title: `['a', 7]`
  // becomes `['a']`.
  if (tags !== undefined) updates.tags = listOf(tags).filter((tag) => typeof tag === 'string');
  return updates;
}
