/** One project of the project index, as the project routes answer it. */
export type ProjectEntry = {
  id: string;
  name: string;
  folderName?: string;
  /** The graph that the canvas shows for this project. */
  primaryGraphId?: string;
  createdAt?: string;
  lastOpenedAt?: string;
  description?: string;
  favorited?: boolean;
  categories?: string[];
};

export type ProjectCategory = {
  id: string;
  name: string;
  color: string | null;
  createdAt: string;
  contextBlocks?: unknown[];
  contextSummary?: string | null;
  contextSummaryUpdatedAt?: string | null;
  contextSummaryStatus?: string | null;
};
