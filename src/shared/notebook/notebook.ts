export type NotebookPage = NotebookPageMeta & {
  /** HTML as a rule; some writers store Markdown. */
  content: string;
};

/** What `GET /api/notebook/pages/search?counted=1` answers; without `counted`, it answers the pages alone. */
export type FoundNotebookPages = { pages: NotebookPage[]; total: number };

export type NotebookPageMeta = PageOrigin & {
  id: string;
  title: string;
  breadcrumb: NotebookBreadcrumb;
  createdAt: string;
  updatedAt: string;
};

/** Where a page lies. `identity` is the profile's id; `path` names the nested folders, outermost first. */
export type NotebookBreadcrumb = { identity: string; domain: string; subdomain?: string; path?: string[] };

export type NotebookDomain = {
  id: string;
  name: string;
  profileId: string;
  subdomains: string[];
  /** Programs outside are told nothing of what lies in it. */
  isPrivate?: boolean;
  /** The user has made a folder that is called like the journal. */
  isUsersOwn?: boolean;
};

/** Where a page came from that no person wrote in the notebook. */
export type PageOrigin = {
  model?: string;
  modelDisplayName?: string;
  source?: string;
  kind?: string;
  /** The project whose decision or note it is. */
  projectId?: string;
  /** Marks of what it was made from, which keep it private as long as that is. */
  madeFrom?: string[];
  /** The phone's own id of the note. */
  mobileNoteId?: string;
  /** The user has put it into a folder that is called like the journal. */
  isUsersOwn?: boolean;
  depth?: number;
  dissent?: boolean;
  readPageIds?: string[];
};

/** What may change of a page. Leave out what the user has not touched: another window may have changed it. */
export type PageUpdates = {
  title?: string;
  content?: string;
  /**
   * `hashText` of the text that the new `content` began from. Where the page holds another one by now, nothing is
   * replaced, and the answer is 409. Without it, the replaced text goes into the page's history.
   */
  baseHash?: string;
  /** A model has written the new `content`: the replaced text goes into the history, although the model had read it. */
  isRewritten?: boolean;
  breadcrumb?: NotebookBreadcrumb;
  tags?: string[];
};

/** All folders with the number of pages in them, as `GET /api/notebook/tree` answers. */
export type NotebookTree = {
  pageCount: number;
  domains: {
    id: string;
    name: string;
    /** With those of its subdomains. */
    pageCount: number;
    isPrivate?: boolean;
    subdomains: { name: string; pageCount: number }[];
  }[];
};

/** A page as the tree shows it, with the nested folders that it lies in. */
export type NotebookTreeRow = [id: string, title: string, ...path: string[]];
