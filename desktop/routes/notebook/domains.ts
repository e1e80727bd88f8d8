/*
 * Answers requests about a profile's folders and subfolders: listing, creating, renaming, hiding
 * and deleting them. Addresses name a folder by its id while the manager works with names, so
 * findName turns one into the other first, and an unknown id ends with 404 before anything is
 * changed. The profile comes from the query when listing and deleting, and from the body
 * otherwise.
 */
import { Router } from 'express';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from '../../utils/system/http/refusal.js';
import { type NotebookRoutesContext, requireProfile, requireTexts } from './notebook-requests.js';

/** Domains and their subdomains, which people know as folders and subfolders. */
export function createDomainRoutes({ notebookManager, recordChange }: NotebookRoutesContext) {
  const router = Router();

  router.get('/notebook/domains', async (req, res) => {
    res.json(await notebookManager.listDomains(requireProfile(req)));
  });

  router.put('/notebook/domains/:domainId/rename', async (req, res) => {
    const { profileId, newName } = requireTexts(
      req,
      ['profileId', 'newName'],
      'profileId and newName are required',
    );
    const domainName = await findName(profileId, req.params.domainId, 'Domain not found');
    res.json(await notebookManager.renameDomain(profileId, domainName, newName));
  });

  router.put('/notebook/domains/:domainId/privacy', async (req, res) => {
    // An assistant could otherwise open for itself what was kept from it.
    if (isOutside()) throw new Refusal(403, 'Only the user can change who sees a folder');
    const { profileId } = requireTexts(req, ['profileId'], 'profileId is required');
    const domainName = await findName(profileId, req.params.domainId, 'Folder not found');
    // Anything but a literal true, a missing field included, sets the folder to not private.
    const isPrivate = recordOf(req.body).isPrivate === true;
    res.json(await notebookManager.setDomainPrivacy(profileId, domainName, isPrivate));
  });

  router.put('/notebook/domains/:domainId/subdomains/rename', async (req, res) => {
    const { profileId, oldSubdomainName, newSubdomainName } = requireTexts(
      req,
      ['profileId', 'oldSubdomainName', 'newSubdomainName'],
      'profileId, oldSubdomainName, and newSubdomainName are required',
    );
    // Only the folder is looked up by id; its subfolder is named by its old name, just as the body
    // gives it.
    const domainName = await findName(profileId, req.params.domainId, 'Domain not found');
    res.json(
      await notebookManager.renameSubdomain(profileId, domainName, oldSubdomainName, newSubdomainName),
    );
  });

  router.delete('/notebook/domains/:domainId', async (req, res) => {
    const profileId = requireProfile(req);
    // The name is needed again for the record below, when the folder can no longer be looked up.
    const name = await findName(profileId, req.params.domainId, 'Folder not found');
    const deletion = await notebookManager.deleteDomain(profileId, name);
    // Comes after the deletion, whose failure would throw past this line, so only what was really
    // deleted is recorded.
    recordChange('notebook', `Deleted folder "${name}" (${deletion.deletedPages} pages)`);
    res.json({ success: true, ...deletion });
  });

  router.delete('/notebook/domains/:domainId/subdomains/:subdomainName', async (req, res) => {
    const profileId = requireProfile(req);
    const { domainId, subdomainName } = req.params;
    const name = await findName(profileId, domainId, 'Folder not found');
    const deletion = await notebookManager.deleteSubdomain(profileId, name, subdomainName);
    const { deletedPages } = deletion;
    recordChange('notebook', `Deleted subfolder "${name}/${subdomainName}" (${deletedPages} pages)`);
    res.json({ success: true, ...deletion });
  });

  router.post('/notebook/domains', async (req, res) => {
    const { profileId, domainName } = requireTexts(
      req,
      ['profileId', 'domainName'],
      'profileId and domainName are required',
    );
    // Not among the required texts, because a folder may be created without a subfolder.
    const subdomainName = textOf(recordOf(req.body).subdomainName);
    // The folder has to exist before a subfolder is added to it. An existing one is taken as it
    // is, so the same request also adds a subfolder to an old folder.
    const domain = await notebookManager.getOrCreateDomain(profileId, domainName);
    res.json(
      subdomainName ? await notebookManager.addSubdomain(profileId, domainName, subdomainName) : domain,
    );
  });

  // Lists the profile's domains anew on each call, so a name changed by an earlier request is
  // found under the same id. The caller chooses the words of the refusal.
  async function findName(profileId: string, domainId: string, refusal: string): Promise<string> {
    const domains = await notebookManager.listDomains(profileId);
    const domain = domains.find(({ id }) => id === domainId);
    if (!domain) throw new Refusal(404, refusal);
    return domain.name;
  }

  return router;
}
