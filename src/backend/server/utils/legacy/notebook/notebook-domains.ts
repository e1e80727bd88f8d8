/*
 * Keeps the notebook's domains with their subdomains, and carries a rename over to the pages filed
 * under the old name. Reads go through `loadIndex` and writes through `changeIndex`, which hands
 * over the list as it stands at that moment. A rename passes its checks first, then replaces the
 * domain's record, and last rewrites the breadcrumbs of the pages through `updatePage`.
 */
import type { NotebookBreadcrumb, NotebookDomain } from '#shared/notebook/notebook.js';
import { randomId } from '#shared/values/random-id.js';
import { changeIndex, loadIndex } from './notebook-files.js';
import { updatePage } from './notebook-pages.js';

const ID_LENGTH = 21;

export async function getOrCreateDomain(profileId: string, domainName: string): Promise<NotebookDomain> {
  const known = (await listDomains(profileId)).find(({ name }) => name === domainName);
  if (known) return known;
  const domain = { id: randomId(ID_LENGTH), name: domainName.trim(), profileId, subdomains: [] };
  await changeIndex('domains', (domains) => [...domains, domain]);
  return domain;
}

/** Those of all profiles. */
export function listDomains(_profileId: string): Promise<NotebookDomain[]> {
  return loadIndex('domains');
}

/**
 * Adding a subdomain that is already there writes nothing: after ' Tides ' is stored as 'Tides', a
 * second call answers the domain as it was found.
 */
export async function addSubdomain(
  profileId: string,
  domainName: string,
  subdomainName: string,
): Promise<NotebookDomain> {
  const domain = (await listDomains(profileId)).find(({ name }) => name === domainName);
  if (!domain) throw new Error('Domain not found');
  const subdomain = subdomainName.trim();
  if (domain.subdomains.includes(subdomain)) return domain;
  return replaceDomain({ ...domain, subdomains: [...domain.subdomains, subdomain] });
}

export async function renameDomain(
  profileId: string,
  oldName: string,
  newName: string,
): Promise<NotebookDomain> {
  const name = requireOtherName(oldName, newName, 'domain');
  const domain = await requireDomain(profileId, oldName);
  const domains = await listDomains(profileId);
  if (domains.some((other) => other.profileId === profileId && other.name === name)) {
    throw new Error('Domain with this name already exists');
  }
  const renamed = await replaceDomain({ ...domain, name });
  // The pages still carry the old name here, so they are looked up by it. Their subdomain and path
  // stay: Sea/Tides becomes Ocean/Tides.
  await movePages({ domain: oldName }, { domain: name });
  return renamed;
}

export async function renameSubdomain(
  profileId: string,
  domainName: string,
  oldSubdomain: string,
  newSubdomain: string,
): Promise<NotebookDomain> {
  const subdomain = requireOtherName(oldSubdomain, newSubdomain, 'subdomain');
  const oldName = oldSubdomain.trim();
  const domain = await requireDomain(profileId, domainName);
  const place = domain.subdomains.indexOf(oldName);
  if (place < 0) throw new Error('Subdomain not found');
  if (domain.subdomains.includes(subdomain)) throw new Error('Subdomain with this name already exists');
  // `with` answers a copy with one place changed, so the order holds: ['Tides', 'Reef'] becomes
  // ['Ebb', 'Reef'].
  const renamed = await replaceDomain({ ...domain, subdomains: domain.subdomains.with(place, subdomain) });
  await movePages({ domain: domainName, subdomain: oldName }, { subdomain });
  return renamed;
}

/**
 * Matches by id, because the name may be the very thing that changes. The given record takes the
 * place of the stored one whole, so callers spread the loaded domain into it to keep its other
 * fields.
 */
async function replaceDomain(domain: NotebookDomain): Promise<NotebookDomain> {
  await changeIndex('domains', (domains) =>
    domains.map((record) => (record.id === domain.id ? domain : record)),
  );
  return domain;
}

async function movePages(
  from: Pick<NotebookBreadcrumb, 'domain' | 'subdomain'>,
  to: Partial<NotebookBreadcrumb>,
): Promise<void> {
  for (const { id, breadcrumb } of await loadIndex('pages')) {
    // A page without a breadcrumb is passed over here too, which lets the lines below rely on
    // having one.
    if (breadcrumb?.domain !== from.domain) continue;
    // Without a subdomain in `from`, the pages of the whole domain are taken.
    if (from.subdomain !== undefined && breadcrumb.subdomain !== from.subdomain) continue;
    // `updatePage` replaces a breadcrumb as a whole, so the old one is spread in first; otherwise
    // identity and path would be lost.
    await updatePage(breadcrumb.identity, id, { breadcrumb: { ...breadcrumb, ...to } });
  }
}

async function requireDomain(profileId: string, name: string): Promise<NotebookDomain> {
  const domains = await listDomains(profileId);
  const domain = domains.find((record) => record.name === name && record.profileId === profileId);
  if (!domain) throw new Error('Domain not found');
  return domain;
}

/**
 * Compares the trimmed names, so 'Ocean' to ' Ocean' is refused, and answers the new name trimmed.
 */
function requireOtherName(oldName: string, newName: string, kind: 'domain' | 'subdomain'): string {
  if (!oldName || !newName?.trim() || oldName.trim() === newName.trim()) {
    throw new Error(`Old and new ${kind} names must be different`);
  }
  return newName.trim();
}
