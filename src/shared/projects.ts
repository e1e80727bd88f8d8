/** The file `projects_index.json`. Keys that are not listed here are kept through every change. */
export type ProjectsIndex = {
  projects: ProjectEntry[];
  categories?: ProjectCategory[];
  [key: string]: unknown;
};

/** One project of the project index, as the project routes answer it. */
export type ProjectEntry = {
  id: string;
  name: string;
  /** Names the project's workspace; chosen once, it also stays when the project is renamed. */
  folderName?: string;
  /** The graph that the canvas shows for this project. */
  primaryGraphId?: string;
  createdAt?: string;
  lastOpenedAt?: string;
  description?: string;
  favorited?: boolean;
  /** Ids of the categories in which the user has put it. */
  categories?: string[];
  /** Hidden from lists, otherwise as usable as any other. */
  archived?: boolean;
  /** Programs outside are told nothing of it. */
  isPrivate?: boolean;
  /** Where a project made of an imported conversation comes from. */
  source?: string;
  originalFile?: string;
  conversationId?: string;
  messageCount?: number;
};

/** Missing context fields stand for a category without shared context. */
export type ProjectCategory = {
  id: string;
  name: string;
  color: string | null;
  createdAt: string;
  contextBlocks?: CategoryContextBlock[];
  /** What chats in the category's projects are told of the blocks. */
  contextSummary?: string;
  contextSummaryUpdatedAt?: string | null;
  contextSummaryStatus?: 'idle' | 'generating' | 'failed';
};

export type CategoryContextBlock = {
  id: string;
  title: string;
  content: string;
  createdAt: string;
  updatedAt: string;
};

/** The body of `POST /api/projects/create`, which answers the new entry. */
export type NewProject = { projectName: string; categoryId?: string };
