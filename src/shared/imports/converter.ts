import type { CanvasNode } from '../graph/graph-records.js';
import type { ProjectEntry } from '../projects/projects.js';

/** What `GET /api/converter/sources` answers: the imported conversations that can become projects of the canvas. */
export type ConverterSources = { success: true; providers: ConverterProvider[] };

export type ConverterProvider = {
  /** The provider's folder in the memory store, such as "ChatGPT". */
  name: string;
  totalConversations: number;
  /** Graphs made so far, several of one conversation included. */
  convertedCount: number;
  conversations: ConverterConversation[];
};

export type ConverterConversation = {
  filename: string;
  title: string;
  messageCount: number;
  /** Messages that show pictures. */
  imageCount: number;
  /** The times of the first and the last message, as the messages have them. */
  firstTimestamp: string | null;
  lastTimestamp: string | null;
  /** Whether a project was made of it that still exists. */
  isConverted: boolean;
  /** Messages that later imports have brought, and its project lacks. */
  laterCount: number;
  sizeBytes: number;
};

/**
 * What `GET /api/converter/search` answers: those that hold all words, as "Grok/tides.jsonl", and of each chat in which they
 * were said, the message that tells of it.
 */
export type FoundChats = { files: string[]; messageIds: string[] };

/** The body of `POST /api/convert-file`: a file in the memory store. */
export type ConvertedFile = {
  source: string;
  subfolder: string;
  filename: string;
  /** Whether its project is called by its title, with a number behind it when another one is. Else it is called like its folder. */
  isTitled?: boolean;
};

/** What `POST /api/convert-file` answers. */
export type ConversionResult = {
  success: true;
  projectId: string;
  /** The name of the project's folder. */
  projectName: string;
  graphId: string;
  messageCount: number;
  title: string;
};

/** What `POST /api/converter/batch-convert` answers. */
export type BatchConversion = {
  success: true;
  converted: ({ filename: string } & ConversionResult)[];
  errors: { filename: string; error: string }[];
};

/** How much a project has of the conversation that it was made of. */
export type TakenMessages = Pick<ProjectEntry, 'messageCount' | 'lastMessageId'>;

/**
 * What `POST /api/converter/later-messages` answers for a `projectId`: what later imports have brought of its conversation.
 * Whoever has put them on the canvas says so by `POST /api/converter/taken-messages`, with `taken` and the `projectId`.
 */
export type LaterMessages = { chats: LaterChat[]; taken: TakenMessages };

/** Nodes from top to bottom, and the ids of the messages before them, the nearest first. */
export type LaterChat = { nodes: CanvasNode[]; earlierIds: string[] };
