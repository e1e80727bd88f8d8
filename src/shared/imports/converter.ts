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
  sizeBytes: number;
};

/** What `GET /api/converter/search` answers: those that hold all words, as "Grok/tides.jsonl". */
export type FoundChats = { files: string[] };

/** The body of `POST /api/convert-file`: a file in the memory store. */
export type ConvertedFile = { source: string; subfolder: string; filename: string };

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
