/** Something that the user has imagined once and may take up again. What they are doing now is a to-do. */
export type IdeaItem = {
  id: string;
  /** In the words that the user might use. */
  summary: string;
  /** From the message that brought it up. */
  originalContext: string | null;
  sourceConversationId: string | null;
  sourceMemoryId: string | null;
  /** When the user said it. */
  sourceTimestamp: string | null;
  /** As a rule project, feature, app, tool or exploration. */
  theme: string | null;
  /** Why it fits this user, for an idea that the application has proposed. */
  reasoning: string | null;
  status: IdeaStatus;
  source: IdeaSource;
  /** ISO 8601, like every time here. */
  createdAt: string;
  /** When it was built, shelved or dismissed. */
  completedAt: string | null;
  notes: string | null;
  /** As in a to-do. */
  readFrom?: string[];
};

export type IdeaStatus = 'open' | 'built' | 'shelved' | 'dismissed';

/** `extracted`: noted by an assistant; `mined`: found in old conversations; `proposed`: drawn from who the user is. */
export type IdeaSource = 'manual' | 'extracted' | 'mined' | 'proposed';

/** `GET /api/ideas`, newest first. `count` is what fits the filter, `total` what there is. */
export type IdeaList = { ideas: IdeaItem[]; count: number; total: number };

/** `GET /api/ideas/stats`, of all or of one `source` */
export type IdeaStats = Record<IdeaStatus | 'total', number>;

/** What every change of one idea answers. */
export type IdeaAnswer = { success: true; idea: IdeaItem };
export type IdeaDeleted = { success: true; deleted: string };
