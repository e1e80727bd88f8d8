import type { LeftOut } from '#shared/imports/left-out.js';
import type { StoredEntry } from '#store/records/memory-entry.js';

/** What every importer of chat histories gets, beside the export itself. */
export type ImporterOptions = ImporterProgress & {
  /** The memory folder of the active profile. */
  baseMemoryPath: string;
  store: ImportStore;
  projectId?: string;
  /** Follow the importer's own tags on every memory. */
  extraTags?: readonly string[];
};

export type ImporterProgress = {
  /** Counts conversations. */
  onProgress?: (current: number, total: number, message?: string) => void;
  /** To be asked before each conversation. */
  shouldCancel?: () => boolean;
};

/** Where an importer's memories go. Importers run in a worker, and the store belongs to the main thread. */
export type ImportStore = {
  /**
   * Appends records to a file of the store; rejects when they could not be written, and when one has no `source:` tag. By
   * that tag the store remembers what the user deletes of them, and `openImportedMemories` leaves it out of the next import.
   */
  append(path: string, records: StoredEntry[]): Promise<void>;
  /** Gives the stored messages of a file the titles that their conversations have now, by the ids of these. */
  retitle(path: string, titles: ReadonlyMap<string, ConversationTitle>): Promise<void>;
  /** Notes what a later export tells of stored messages of a file, by their ids. */
  complete(path: string, changes: ReadonlyMap<string, MessageChange>): Promise<void>;
  /** Once this has resolved, all that was appended outlasts a power cut. */
  flush(): Promise<void>;
};

export type MessageChange = {
  /** Whether the user has left it for another version. */
  isLeft?: boolean;
  /** Where an earlier version has stored less of it. */
  content?: string;
  /** Where the first import had the conversations alone. */
  imageRefs?: ImportedImageRef[];
};

/** How each message tells what its conversation is called. */
export type ConversationTitle = {
  tag: string;
  /** As it was given, where the tag has lost its capitals and signs. */
  title?: string;
};

/** What every importer answers; some add fields of their own. */
export type ImportSummary = {
  /** Memories written. */
  imported: number;
  /** Messages that an earlier import has brought. */
  skippedDuplicates: number;
  conversations: number;
  /** One text for each conversation, file or message that failed. The import went on past each. */
  errors: string[];
  /** See `createLeftOut`. */
  leftOut?: LeftOut;
  cancelled?: true;
};

/** The `source:` tag of each service, which also names its folder in the store. */
export type ImportSource = 'chatgpt' | 'claude' | 'gemini' | 'grok';

/** One message of an imported conversation. */
export type ImportedMessageMemory = {
  /** ISO 8601. Left out when the export tells no time: then it is the time of the import. */
  timestamp?: string;
  type: string;
  content: string;
  /** What earlier versions have stored of the message, where they understood less of the export. */
  earlierContent?: string;
  tags: readonly string[];
  /** These two choose the file, and are kept only in the tags. */
  conversationId: string;
  conversationTitle?: string;
  /** Whether the export names the conversation: what is stored of it then gets this title, too. */
  isTitleGiven?: boolean;
  data?: { title?: string; imageRefs?: ImportedImageRef[] };
};

/**
 * A picture that a message shows. ChatGPT's are copied to `imported-media/chatgpt/` under their ids, and their sides are 0
 * when the export does not tell; of Gemini's and Grok's only the name in a folder beside it is known.
 */
export type ImportedImageRef = { id: string; width: number; height: number } | { filename: string };
