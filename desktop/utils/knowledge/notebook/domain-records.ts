import type { NotebookDomain } from '#shared/notebook/notebook.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { randomId } from '#shared/values/random-id.js';
import type { NotebookRecords } from './notebook-index.js';

const ID_LENGTH = 21;

type Place = { domain: string; subdomain?: string };

export function findDomain({ domains }: NotebookRecords, given: string): NotebookDomain | undefined {
  const name = toNameForm(given);
  const all = [...domains.values()];
  return all.find((domain) => domain.name === name) ?? all.find((domain) => domain.name === name.trim());
}

/** The place with the names of its folders. Blanks around a name count only where a folder is called so. */
export function findPlace<Named extends Place>(records: NotebookRecords, place: Named): Named {
  const domain = findDomain(records, place.domain);
  const subdomain = place.subdomain ?? '';
  const isCalledSo = domain?.subdomains.includes(toNameForm(subdomain));
  return {
    ...place,
    domain: domain?.name ?? place.domain.trim(),
    subdomain: isCalledSo ? subdomain : subdomain.trim(),
  };
}

/** The domains that are new, or get a new subdomain, when something comes to lie in these places. */
export function addPlaces(
  domains: Iterable<NotebookDomain>,
  profileId: string,
  places: Iterable<Place>,
): NotebookDomain[] {
  const byName = new Map(Array.from(domains, (domain) => [domain.name, domain]));
  const changed = new Set<string>();
  for (const place of places) {
    const name = toNameForm(place.domain);
    const subdomain = toNameForm(place.subdomain ?? '');
    const known = byName.get(name);
    const subdomains = known?.subdomains ?? [];
    const isMissing = subdomain !== '' && !subdomains.includes(subdomain);
    if (known && !isMissing) continue;
    byName.set(name, {
      ...(known ?? { id: randomId(ID_LENGTH), name, profileId }),
      subdomains: isMissing ? [...subdomains, subdomain] : subdomains,
    });
    changed.add(name);
  }
  return Array.from(changed, (name) => byName.get(name)!);
}

/**
 * One domain for each name, as records of several profiles may have met in a file; private if one of them is. Where the file is damaged or gone, the
 * pages tell which domains there are: no screen could reach them otherwise.
 */
export function completeDomains(
  { pages, domains }: NotebookRecords,
  { profileId, isDamaged }: { profileId: string; isDamaged: boolean },
): NotebookRecords['domains'] {
  const byName = new Map<string, NotebookDomain>();
  for (const domain of domains.values()) {
    const first = byName.get(domain.name);
    const subdomains = new Set([...(first?.subdomains ?? []), ...domain.subdomains]);
    const isPrivate = first?.isPrivate || domain.isPrivate;
    byName.set(domain.name, { ...(first ?? domain), isPrivate, subdomains: [...subdomains] });
  }
  if (isDamaged || byName.size === 0) {
    const places = Array.from(pages.values(), ({ breadcrumb }) => breadcrumb);
    for (const domain of addPlaces(byName.values(), profileId, places)) {
      // Nobody knows any more whether a folder that is only known from its pages was private.
      byName.set(domain.name, byName.has(domain.name) ? domain : { ...domain, isPrivate: true });
    }
  }
  return new Map(Array.from(byName.values(), (domain) => [domain.id, domain]));
}
