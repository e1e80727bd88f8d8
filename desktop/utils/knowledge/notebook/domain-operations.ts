/*
 * Creates, lists, renames and deletes the folders and subfolders of a profile's notebook, and sets
 * their privacy. Each writing operation hands `index.change` a function that finds the folder in
 * the current records and answers what to store and what to delete; a refusal is thrown in there,
 * before it has answered anything. Pages name their folder in their own breadcrumb, so a rename
 * has to rewrite them and a deletion has to list them. Journal entries are left out of both, which
 * is why the journal's folder is made anew when the user's folder of the same name goes.
 */
import type { Clock } from '#base/clock/clock.js';
import { isJournalEntry, isJournalOnly, JOURNAL } from '#shared/notebook/journal.js';
import type { NotebookBreadcrumb, NotebookDomain, NotebookPageMeta } from '#shared/notebook/notebook.js';
import { toNameForm } from '#shared/texts/same-name.js';
import { isOutside } from '#store/privacy/audience.js';
import { Refusal } from '../../system/http/refusal.js';
import { addPlaces, findDomain } from './domain-records.js';
import type { NotebookRecords } from './notebook-index.js';
import { compareNewestFirst } from './notebook-records.js';
import type { NotebookManager } from './notebook-types.js';
import type { ProfileNotebooks } from './profile-notebooks.js';

export function createDomainOperations({ notebooks, clock }: { notebooks: ProfileNotebooks; clock: Clock }) {
  const getOrCreateDomain: NotebookManager['getOrCreateDomain'] = async (profileId, domainName) => {
    if (!domainName.trim()) throw new Refusal(400, 'A folder needs a name');
    const notebook = notebooks.require(profileId);
    const { domain } = await notebook.index.change((records) => {
      // Looked up within the change, so that the choice between known and new rests on the same
      // records as the write.
      const known = findDomain(records, domainName);
      // Programs outside may write into a private folder, of which they learn nothing.
      if (known?.isPrivate && isOutside())
        return { domain: { ...known, isPrivate: undefined, subdomains: [] } };
      // Starting from no domains, `addPlaces` makes exactly one for the single place, so the first
      // is always there.
      const domain = known ?? addPlaces([], notebook.profileId, [{ domain: domainName.trim() }])[0]!;
      // The journal makes its folder by itself, so that whoever asks for one of its name wants a folder of their own.
      if (isJournalOnly(domain) && !isOutside()) {
        const usersOwn = { ...domain, isUsersOwn: true };
        return { domains: [usersOwn], domain: usersOwn };
      }
      // A known folder is answered without being listed for storing.
      return { domains: known ? [] : [domain], domain };
    });
    return domain;
  };

  const listDomains: NotebookManager['listDomains'] = async (profileId) => {
    // Reading uses `find` where the writing operations use `require`: without a notebook the list
    // is simply empty.
    const records = await notebooks.find(profileId)?.index.read();
    return [...(records?.domains.values() ?? [])];
  };

  const addSubdomain: NotebookManager['addSubdomain'] = async (profileId, domainName, subdomainName) => {
    const notebook = notebooks.require(profileId);
    const { domain } = await notebook.index.change((records) => {
      const known = requireDomain(records, domainName);
      // The stored name goes on, not the given one, which may have had blanks around it.
      const place = { domain: known.name, subdomain: subdomainName.trim() };
      // Comes back empty when the subfolder exists already or its name is blank; the folder is
      // then answered as it was.
      const domains = addPlaces([known], notebook.profileId, [place]);
      return { domains, domain: domains[0] ?? known };
    });
    return domain;
  };

  const renameDomain: NotebookManager['renameDomain'] = async (profileId, oldName, newName) => {
    const name = requireOtherName(oldName, newName, 'Old and new domain names must be different');
    const { domains } = await notebooks.require(profileId).index.change((records) => {
      const domain = requireDomain(records, oldName);
      const taken = findDomain(records, name);
      // A taken name is free only if its folder is the journal's alone and holds no page of the
      // user. That record is then deleted, and the renamed folder takes its place.
      if (taken && !(isJournalOnly(taken) && pagesIn(records, name).length === 0)) {
        throw new Refusal(409, 'Domain with this name already exists');
      }
      // Private if either was, since journal entries filed under this name now share the renamed
      // folder.
      const isPrivate = domain.isPrivate || taken?.isPrivate;
      // Written even when undefined, so that a folder renamed away from the journal's name loses
      // the mark it had there.
      const renamed = { ...domain, name, isPrivate, isUsersOwn: name === JOURNAL || undefined };
      // The renamed folder keeps its id and must come first, because the answer is read from
      // `domains[0]`; a new journal folder may follow it.
      return {
        domains: [renamed, ...leaveJournal(records, domain)],
        deletedDomainIds: taken ? [taken.id] : [],
        pages: movePages(pagesIn(records, domain.name), { domain: name }),
      };
    });
    return domains[0]!;
  };

  const renameSubdomain: NotebookManager['renameSubdomain'] = async (
    profileId,
    domainName,
    oldName,
    newName,
  ) => {
    const name = requireOtherName(oldName, newName, 'Old and new subdomain names must be different');
    const { domains } = await notebooks.require(profileId).index.change((records) => {
      const domain = requireDomain(records, domainName);
      const place = requireSubdomain(domain, oldName);
      if (domain.subdomains.includes(name)) throw new Refusal(409, 'Subdomain with this name already exists');
      // `with` answers a copy with the name swapped at its position, so the order of the
      // subfolders holds. The pages are looked up by the stored spelling at that position, as the
      // given one may differ in blanks.
      return {
        domains: [{ ...domain, subdomains: domain.subdomains.with(place, name) }],
        pages: movePages(pagesIn(records, domain.name, domain.subdomains[place]), { subdomain: name }),
      };
    });
    return domains[0]!;
  };

  const setDomainPrivacy: NotebookManager['setDomainPrivacy'] = async (profileId, domainName, isPrivate) => {
    // For programs outside, a private folder counts as not found here too, so they cannot open it
    // up.
    const { domains } = await notebooks.require(profileId).index.change((records) => ({
      domains: [{ ...requireDomain(records, domainName), isPrivate }],
    }));
    return domains[0]!;
  };

  const deleteDomain: NotebookManager['deleteDomain'] = async (profileId, domainName) => {
    if (!profileId || !domainName) throw new Error('profileId and domainName are required');
    const { deletedPageIds } = await notebooks.require(profileId).index.change((records) => {
      const domain = requireDomain(records, domainName);
      // When the user's folder shared the journal's name, a fresh record with an id of its own
      // stands in for the one deleted below, and the entries keep a folder.
      return {
        domains: leaveJournal(records, domain),
        deletedDomainIds: [domain.id],
        deletedPageIds: idsOf(pagesIn(records, domain.name)),
      };
    });
    return { deletedPages: deletedPageIds.length, domainName };
  };

  const deleteSubdomain: NotebookManager['deleteSubdomain'] = async (
    profileId,
    domainName,
    subdomainName,
  ) => {
    if (!profileId || !domainName || !subdomainName) {
      throw new Error('profileId, domainName, and subdomainName are required');
    }
    const { deletedPageIds } = await notebooks.require(profileId).index.change((records) => {
      const domain = requireDomain(records, domainName);
      const place = requireSubdomain(domain, subdomainName);
      // `toSpliced` leaves the original list alone, so `place` still finds the removed name when
      // the pages are collected.
      return {
        domains: [{ ...domain, subdomains: domain.subdomains.toSpliced(place, 1) }],
        deletedPageIds: idsOf(pagesIn(records, domain.name, domain.subdomains[place])),
      };
    });
    return { deletedPages: deletedPageIds.length, domainName, subdomainName };
  };

  /** All of them have changed just now, and stay in their order. */
  function movePages(pages: NotebookPageMeta[], place: Partial<NotebookBreadcrumb>): NotebookPageMeta[] {
    const now = clock.now();
    // Entries of the journal never move, so all others stay the user's there.
    const isUsersOwn = place.domain === JOURNAL;
    // The newest page gets the present time and each further one a millisecond less: three pages
    // at 1000 get 1000, 999 and 998. With one time for all, sorting by it could no longer tell
    // their order. The copy keeps `sort` from reordering the caller's list.
    return [...pages].sort(compareNewestFirst).map((page, index) => ({
      ...page,
      breadcrumb: { ...page.breadcrumb, ...place },
      ...(isUsersOwn && { isUsersOwn }),
      updatedAt: new Date(now - index).toISOString(),
    }));
  }

  return {
    getOrCreateDomain,
    listDomains,
    addSubdomain,
    renameDomain,
    renameSubdomain,
    setDomainPrivacy,
    deleteDomain,
    deleteSubdomain,
  };
}

function requireOtherName(oldName: string, newName: string, message: string): string {
  // Names that differ only in blanks around them count as the same, so "Work " cannot become
  // "Work" this way.
  if (!oldName || !newName?.trim() || oldName.trim() === newName.trim()) throw new Refusal(400, message);
  return toNameForm(newName.trim());
}

function requireDomain(records: NotebookRecords, name: string): NotebookDomain {
  const domain = findDomain(records, name);
  // A private folder gives programs outside the same answer as a missing one, so the refusal does
  // not reveal that it exists.
  if (!domain || (domain.isPrivate && isOutside())) throw new Refusal(404, 'Domain not found');
  return domain;
}

function requireSubdomain({ subdomains }: NotebookDomain, given: string): number {
  const name = toNameForm(given);
  // The name with its blanks wins, and the trimmed one is tried only after it: given " Ideas ", a
  // list with just "Ideas" answers 0. Callers get the position, to edit the list there and to read
  // the stored spelling.
  const place = subdomains.includes(name) ? subdomains.indexOf(name) : subdomains.indexOf(name.trim());
  if (place < 0) throw new Refusal(404, 'Subdomain not found');
  return place;
}

/** Those of the user, at any depth. */
function pagesIn({ pages }: NotebookRecords, domain: string, subdomain?: string): NotebookPageMeta[] {
  // Names are compared exactly, so stored ones should be passed. Leaving out `subdomain` takes the
  // whole folder, while an empty one would match only pages whose subfolder is empty.
  return [...pages.values()].filter(
    (page) =>
      page.breadcrumb.domain === domain &&
      (subdomain === undefined || page.breadcrumb.subdomain === subdomain) &&
      !isJournalEntry(page),
  );
}

/** The journal's own folder, once the user's is gone that it had shared the name with. */
function leaveJournal(
  { pages }: NotebookRecords,
  { name, profileId, isPrivate }: NotebookDomain,
): NotebookDomain[] {
  // Without entries there is nothing to keep a folder for, and the empty list adds nothing to the
  // change.
  if (name !== JOURNAL || ![...pages.values()].some(isJournalEntry)) return [];
  return addPlaces([], profileId, [{ domain: JOURNAL }]).map((domain) => ({ ...domain, isPrivate }));
}

function idsOf(pages: NotebookPageMeta[]): string[] {
  return pages.map(({ id }) => id);
}
