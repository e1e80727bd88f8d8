/** A margin note that a model wrote on a conversation, as `POST /api/side-quest-asides` takes it. */
export type SideQuestAside = {
  aside: string;
  nodeId: string | null;
  /** Of the canvas where it stands. */
  projectId?: string;
  /** ISO 8601. */
  timestamp: string;
  genus: string | null;
  /** Written with the user's keystones at hand. */
  includeLayer1: boolean;
  authorModel: string | null;
};
