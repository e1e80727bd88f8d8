import type {
  FoundNotebookPages,
  NotebookBreadcrumb,
  NotebookDomain,
  NotebookPage,
  NotebookPageMeta,
  PageOrigin,
  PageUpdates,
} from '#shared/notebook/notebook.js';
import type { TextVersion } from '#shared/texts/text-versions.js';

export type { NotebookBreadcrumb, NotebookDomain, NotebookPage, NotebookPageMeta, PageOrigin, PageUpdates };

/**
 * The user's written pages, kept for each profile: a domain holds pages and subdomains, and below these a page may lie
 * in nested folders (`path`). Names are compared exactly, in the form of `toNameForm`. Reads of a profile without a
 * notebook are empty; every other "no" is thrown. Take a `Pick` of what you use.
 *
 * `profileId` may also be the profile's name, which is what people see; an empty one means the active profile.
 */
export type NotebookManager = {
  /** Creates the domain and the subdomain when they are missing. An empty subdomain is none. */
  createPage(
    profileId: string,
    domain: string,
    subdomain: string | null | undefined,
    title: string,
    content?: string,
    path?: string[],
    extraMeta?: PageOrigin,
  ): Promise<NotebookPage & { tags: string[] }>;
  /** Writes the list of pages once. An entry that is refused does not stop the others. */
  createPagesBulk(
    profileId: string,
    entries: NewPage[],
    options?: { extraMeta?: PageOrigin },
  ): Promise<{ created: NotebookPageMeta[]; errors: { title: string; error: string }[] }>;
  /** Throws when the text is there and cannot be read. */
  getPage(profileId: string, pageId: string): Promise<NotebookPage | null>;
  /** Throws a `TextChangedError` when the page no longer holds the text that the change began from. */
  updatePage(
    profileId: string,
    pageId: string,
    updates: PageUpdates,
  ): Promise<NotebookPage & { tags?: string[] }>;
  deletePage(profileId: string, pageId: string): Promise<void>;
  /** The texts that were replaced and that nobody could type back, newest first. */
  listVersions(profileId: string, pageId: string): Promise<TextVersion[]>;
  /** Null for one that is not there. */
  readVersion(profileId: string, pageId: string, versionId: string): Promise<string | null>;
  /**
   * Newest change first. Without a subdomain, those of the whole domain; an empty one asks for the pages that have
   * none.
   */
  listPages(
    profileId: string,
    domain?: string,
    subdomain?: string | null,
    path?: string[],
  ): Promise<NotebookPageMeta[]>;
  /** All pages by their ids, in no order: quickly told, however many there are. */
  readPages(profileId: string): Promise<ReadonlyMap<string, NotebookPageMeta>>;
  movePage(
    profileId: string,
    pageId: string,
    newDomain: string,
    newSubdomain?: string,
  ): Promise<NotebookPage>;
  /** Pages with the text in their title come first. It ends with its time only when it has found some. */
  searchPages(profileId: string, query: string, options?: SearchOptions): Promise<NotebookPage[]>;
  /** The same for a list to leaf through, which tells how many there are. It takes longer: all pages are looked through. */
  searchAllPages(profileId: string, query: string, options: SearchOptions): Promise<FoundNotebookPages>;
  /** For questions in plain words: pages that hold enough of them, best first. */
  findPages(profileId: string, question: string, options?: { domain?: string }): Promise<NotebookPageMeta[]>;
  /** All pages that hold all words of a text, in no order. */
  listPagesWith(profileId: string, text: string): Promise<NotebookPageMeta[]>;

  getOrCreateDomain(profileId: string, domainName: string): Promise<NotebookDomain>;
  listDomains(profileId: string): Promise<NotebookDomain[]>;
  addSubdomain(profileId: string, domainName: string, subdomainName: string): Promise<NotebookDomain>;
  renameDomain(profileId: string, oldName: string, newName: string): Promise<NotebookDomain>;
  /** Keeps the domain from programs outside, or shares it with them again. */
  setDomainPrivacy(profileId: string, domainName: string, isPrivate: boolean): Promise<NotebookDomain>;
  renameSubdomain(
    profileId: string,
    domainName: string,
    oldName: string,
    newName: string,
  ): Promise<NotebookDomain>;
  /** With all its pages, like a subdomain. */
  deleteDomain(profileId: string, domainName: string): Promise<{ deletedPages: number; domainName: string }>;
  deleteSubdomain(
    profileId: string,
    domainName: string,
    subdomainName: string,
  ): Promise<{ deletedPages: number; domainName: string; subdomainName: string }>;

  /**
   * Large notebooks bring `pages.json` and `domains.json` up to date only now and then. Call this before reading these
   * files yourself, for example for a backup.
   */
  writeIndexFiles(): Promise<void>;
};

export type NewPage = {
  domain: string;
  title: string;
  subdomain?: string;
  content?: string;
  path?: string[];
  /** ISO time, of a page that is older than its place in the notebook. */
  createdAt?: string;
};

export type SearchOptions = {
  titleOnly?: boolean;
  /** Leaves out what AI partners have written into theirs. */
  withoutJournal?: boolean;
  limit?: number;
  /** How many are passed over. */
  offset?: number;
  timeBudgetMs?: number;
};
