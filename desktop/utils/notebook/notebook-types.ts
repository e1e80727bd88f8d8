/**
 * The user's written pages, kept for each profile: a domain holds pages and subdomains, and below these a page may lie
 * in nested folders (`path`). Names are compared exactly. Reads of a profile without a notebook are empty; every other
 * "no" is thrown. Take a `Pick` of what you use.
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
  getPage(profileId: string, pageId: string): Promise<NotebookPage | null>;
  updatePage(
    profileId: string,
    pageId: string,
    updates: { content?: string; title?: string; breadcrumb?: Breadcrumb; tags?: string[] },
  ): Promise<NotebookPage & { tags?: string[] }>;
  deletePage(profileId: string, pageId: string): Promise<void>;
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
  movePage(
    profileId: string,
    pageId: string,
    newDomain: string,
    newSubdomain?: string,
  ): Promise<NotebookPage>;
  /** Pages with the text in their title come first. */
  searchPages(
    profileId: string,
    query: string,
    options?: { titleOnly?: boolean; limit?: number; timeBudgetMs?: number },
  ): Promise<NotebookPage[]>;

  getOrCreateDomain(profileId: string, domainName: string): Promise<NotebookDomain>;
  /** Those of all profiles that the profile's folder holds. */
  listDomains(profileId: string): Promise<NotebookDomain[]>;
  addSubdomain(profileId: string, domainName: string, subdomainName: string): Promise<NotebookDomain>;
  renameDomain(profileId: string, oldName: string, newName: string): Promise<NotebookDomain>;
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
};

export type NotebookPage = NotebookPageMeta & {
  /** HTML as a rule; some writers store Markdown. */
  content: string;
};

export type NotebookPageMeta = PageOrigin & {
  id: string;
  title: string;
  breadcrumb: Breadcrumb;
  createdAt: string;
  updatedAt: string;
};

export type NotebookDomain = { id: string; name: string; profileId: string; subdomains: string[] };

/** `identity` is the profile's id. */
type Breadcrumb = { identity: string; domain: string; subdomain?: string; path?: string[] };

type NewPage = { domain: string; title: string; subdomain?: string; content?: string; path?: string[] };

/** Where a page came from that no person wrote in the notebook. */
type PageOrigin = {
  model?: string;
  modelDisplayName?: string;
  source?: string;
  kind?: string;
  /** The phone's own id of the note. */
  mobileNoteId?: string;
  depth?: number;
  dissent?: boolean;
  readPageIds?: string[];
};
