import { Router } from 'express';
import { isJournalEntry } from '#shared/notebook/journal.js';
import { COLLABORATION_DOMAIN } from '../../utils/agents/collaboration/collaboration.js';
import { DECISIONS_DOMAIN } from '../../utils/agents/decisions/decision-page.js';
import { countPages, toTreeRow } from '../../utils/knowledge/notebook/notebook-tree.js';
import {
  type NotebookRoutesContext,
  readCount,
  readQuery,
  requireProfile,
  sendList,
} from './notebook-requests.js';

/** Agents write there all day, and nobody looks for their lists first. */
const KEPT_BY_AGENTS = [DECISIONS_DOMAIN, COLLABORATION_DOMAIN];

/** What the folder tree shows of a notebook, without the rest of the records: with 70,000 pages these are 19 MB. */
export function createTreeRoutes({ notebookManager }: Pick<NotebookRoutesContext, 'notebookManager'>) {
  const router = Router();

  router.get('/notebook/tree', async (req, res) => {
    const profileId = requireProfile(req);
    const domains = await notebookManager.listDomains(profileId);
    res.json(countPages(domains, (await notebookManager.readPages(profileId)).values()));
  });

  /** The id of the page to begin with, or null: the one that the user has changed last. */
  router.get('/notebook/tree/newest', async (req, res) => {
    const pages = await notebookManager.listPages(requireProfile(req));
    const own = pages.filter((page) => !isJournalEntry(page));
    const written = own.find(({ breadcrumb }) => !KEPT_BY_AGENTS.includes(breadcrumb.domain));
    res.json((written ?? own[0])?.id ?? null);
  });

  /** The pages of one folder, newest change first. Those of its subfolders are asked for by themselves. */
  router.get('/notebook/tree/pages', async (req, res) => {
    const [domain, subdomain] = [readQuery(req, 'domain'), readQuery(req, 'subdomain')];
    const pages = await notebookManager.listPages(requireProfile(req), domain, subdomain);
    const own = pages.filter((page) => !isJournalEntry(page));
    await sendList(res, own.slice(0, readCount(req, 'limit')).map(toTreeRow));
  });

  return router;
}
