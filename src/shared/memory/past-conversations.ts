import type { ConvertedFile } from '../imports/converter.js';
import type { ImportedPicture } from '../imports/imported-picture.js';

/** What was said in one conversation on one day. */
export type PastConversation = {
  /** The id of the conversation, which is the same on each of its days. */
  id: string;
  /** Which of several chats on a canvas it is; empty for what is not on the canvas any more. */
  chat?: string;
  /** What the user calls that chat. */
  chatName?: string;
  /** Empty where the conversation has none. */
  title: string;
  /** The family of sources that it comes from, such as "chatgpt". */
  source: string;
  /** The project on whose canvas it was led. */
  projectId?: string;
  /** The first thing that the user said that day; the answer where they said nothing. */
  opening: string;
  /** The AI that asked it in the user's place. */
  openingAuthor?: string;
  questionCount: number;
  /** ISO 8601, like the next. */
  startedAt: string;
  endedAt: string;
};

/** A conversation as a whole, as the map shows it. */
export type ConversationTopic = Pick<
  PastConversation,
  'id' | 'title' | 'source' | 'questionCount' | 'endedAt'
>;

/** What `GET /api/past-conversations` answers. */
export type PastConversations = {
  /** The latest first. */
  conversations: PastConversation[];
  /** Counts those beyond the limit too, by the day like the list. */
  total: number;
  /** How many conversations there are of each family of sources, whatever was asked for. */
  sources: Record<string, number>;
  /** The largest conversations of each source, for the map. */
  topics: ConversationTopic[];
};

export type PastMessage = Pick<PastConversation, 'chat' | 'chatName'> & {
  isUser: boolean;
  /** The AI that wrote it in the user's place. */
  author?: string;
  text: string;
  /** Those that an import brought along. */
  pictures?: ImportedPicture[];
  model?: string;
  timestamp: string;
  /** The memories that hold it: the canvas keeps a turn as a whole, and its messages once more by themselves. */
  ids: string[];
  /** Those that show it on the canvas, the first of them first. */
  nodeIds?: string[];
};

/** What `POST /api/past-conversations/:id/turns/forget` answers: memory keeps what a canvas still shows. */
export type ForgottenTurns = { isKept: boolean };

/** What `GET /api/past-conversations/:id` answers: all that was said, in its order. */
export type ConversationText = Pick<PastConversation, 'id' | 'title' | 'source' | 'projectId'> & {
  /** Where it was imported: of this file, a canvas can be made. */
  file?: ConvertedFile;
  messages: PastMessage[];
};
