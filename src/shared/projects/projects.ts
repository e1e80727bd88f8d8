/** The file `projects_index.json`. Keys that are not listed here are kept through every change. */
export type ProjectsIndex = {
  projects: ProjectEntry[];
  categories?: ProjectCategory[];
  /** Private projects that were deleted: what was said in them is still in memory, and still nothing for programs outside. */
  deletedPrivateIds?: string[];
  /** What deleted projects were called: decisions that were taken in them still stand for their code. */
  deletedProjects?: FormerProject[];
  /** The index before this one was lost: of a project that is missing here, nobody can tell whether it was private. */
  followsLostIndex?: true;
  [key: string]: unknown;
};

/** Without its names once the user has had the project forgotten. */
export type FormerProject = Pick<ProjectEntry, 'id' | 'folderName'> & {
  name?: string;
  /** Of a private one: records that know it by nothing but its name stay as private. */
  nameHashes?: string[];
  rescueCopies?: RescueCopies;
  /** Until the user has said what is to become of all that was said there. */
  question?: { graphId?: string; hasRescueCopies: boolean };
};

/** What a deleted project's files are called in the folders where they lie aside until it is forgotten. */
export type RescueCopies = { workspace?: string; graphs: string[] };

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
  /** The last message in that file when the project got them, shown or not: later imports add what follows it. */
  lastMessageId?: string;
  /** Those of the pictures in its `images` that a model of the imported conversation has drawn. */
  drawnImages?: string[];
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
  /** Why there is no new summary. */
  contextSummaryError?: string;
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

/** The body of `PATCH /api/projects/:projectId`, which answers the changed entry. */
export type ProjectChange = Partial<Pick<ProjectEntry, 'name' | 'description' | 'archived' | 'isPrivate'>>;

/** What `DELETE /api/projects/:projectId` answers. */
export type ProjectDeleted = {
  success: true;
  message: string;
  deletedProject: { id: string; name: string; folderName: string };
  /** How many memories are still there of what was said in the project. */
  memoryCount: number;
  /** Its canvas or files lie aside until it is forgotten. */
  hasRescueCopies: boolean;
  /** What outlasts these as well, unless the user wants it gone. */
  madeThere: MadeThere[];
};

/** Something of the user's own that came of what was said in a project. */
export type MadeThere = {
  kind: 'keystone' | 'event' | 'todo' | 'idea' | 'page' | 'note';
  id: string;
  text: string;
};

/** What `POST /api/projects/:projectId/forget` takes, and answers. */
export type ProjectToForget = { graphId?: string | null };
/** What the user is asked about once a project is deleted; `GET /api/projects/open-questions` lists those without an answer. */
export type LeftOfProject = Pick<
  ProjectDeleted,
  'deletedProject' | 'memoryCount' | 'hasRescueCopies' | 'madeThere'
> &
  ProjectToForget;
export type ProjectForgotten = { deleted: number };

/** What `POST /api/projects/keep` takes: the deleted projects of which all that is left stays. */
export type ProjectsToKeep = { projectIds: string[] };

/** What `POST /api/projects/made-there/delete` takes. */
export type MadeThereToDelete = { things: Pick<MadeThere, 'kind' | 'id'>[] };

/** The body of `POST /api/projects/categories`, which answers the new category. */
export type NewCategory = { name: string; color?: string | null };

/** The body of `PATCH /api/projects/categories/:categoryId`, which answers the changed category. */
export type CategoryChange = Partial<NewCategory> & { contextBlocks?: GivenContextBlock[] };

/** A context block as the user sends it: a new one has neither an id nor times. */
export type GivenContextBlock = Partial<CategoryContextBlock> &
  Pick<CategoryContextBlock, 'title' | 'content'>;
