import { Router } from 'express';
import { isJournalEntry } from '../../../src/shared/journal.js';
import { countPages, toTreeRow } from '../../utils/knowledge/notebook/notebook-tree.js';
import {
  type NotebookRoutesContext,
  readCount,
  readQuery,
  requireProfile,
  sendList,
} from './notebook-requests.js';

/** What the folder tree shows of a notebook, without the rest of the records: with 70,000 pages these are 19 MB. */
export function createTreeRoutes({ notebookManager }: Pick<NotebookRoutesContext, 'notebookManager'>) {
  const router = Router();

  router.get('/notebook/tree', async (req, res) => {
    const profileId = requireProfile(req);
    const domains = await notebookManager.listDomains(profileId);
    res.json(countPages(domains, (await notebookManager.readPages(profileId)).values()));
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
