/** What `POST /api/analyze-conversations` answers of an uploaded memory file. */
export type ConversationAnalyses = { success: true; conversations: ConversationAnalysis[] };

export type ConversationAnalysis = {
  conversationId: string;
  title: string;
  messageCount: number;
  /** In the order in which they first spoke. */
  participants: string[];
  /** ISO 8601. */
  dateRange: { start: string; end: string };
  /** So short that the rest may lie in another memory file. */
  isPotentialFragment: boolean;
};

/** What `POST /api/convert-to-projects` answers: the names of the new projects. */
export type ConvertedConversations = { success: true; createdProjects: string[] };
