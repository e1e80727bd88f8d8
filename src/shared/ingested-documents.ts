/** A document that the user has added, as the library lists it. */
export type IngestedDocumentEntry = {
  id: string;
  /** The name that it was given, usually that of its file. */
  sourceName: string;
  /** The same without its ending. */
  title: string;
  documentType?: string;
  contentNature: string;
  /** When it was written, in whatever form it was told. */
  originalTimestamp: string | null;
  ingestedAt: string;
  userTags: string[];
  aiGeneratedTags: string[];
  /** Empty without one. */
  userSummary: string;
  aiSummary: string;
  wordCount: number;
  characterCount: number;
  projectId: string | null;
  /** From the profile's folder on. */
  documentPath: string;
  /** The name of the file with its text, without ".json". */
  safeFilename: string;
};

export type IngestedDocumentsIndex = {
  version: string;
  createdAt: string;
  lastUpdated: string;
  /** As they were first added. */
  documents: IngestedDocumentEntry[];
};

/** The answer of `/api/list-ingested-documents`. */
export type IngestedDocumentsList = {
  success: true;
  documents: IngestedDocumentEntry[];
  totalDocuments: number;
  indexVersion: string;
  lastUpdated: string;
};

/** One layer of a document: the user's summary, that of a model, or the text itself. */
export type DocumentChunkItem = {
  id: string;
  type: 'document_summary' | 'document_ai_summary' | 'document_original';
  contentSnippet: string;
  fullContent: string;
  timestamp: string;
  tags: string[];
  metadata: Pick<IngestedDocumentEntry, 'documentType' | 'contentNature' | 'wordCount' | 'safeFilename'> & {
    summaryType: 'user' | 'ai' | 'original';
  };
};

/** The answer of `/api/get-document-chunks`. */
export type DocumentChunks = { success: true; chunks: DocumentChunkItem[] };

/** What became of a document that was added. */
export type DocumentIngestion = {
  success: true;
  documentId: string;
  safeFilename: string;
  wordCount: number;
  /** How many tags a model found; none without an OpenAI key. */
  aiTagsGenerated: number;
  aiSummaryGenerated: boolean;
  /** Why a model that was asked has not summed it up. */
  aiProblem?: string;
  documentPath: string;
};

/** The answer of `/api/ingest-word` and `/api/ingest-pdf`. */
export type DocumentUploaded = DocumentIngestion & { message: string };

/** The answer of `/api/ingest-document`, which tells some things under two names. */
export type DocumentIngested = DocumentUploaded & {
  entriesCreated: 1;
  documentIngestId: string;
  aiTagsApplied: number;
  aiOverallSummaryGenerated: boolean;
};
