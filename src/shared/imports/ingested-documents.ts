/** A document that the user has added, as the library lists it. */
export type IngestedDocumentEntry = {
  id: string;
  /** The name that it was given, usually that of its file. */
  sourceName: string;
  /** `sourceName` without its ending, until the user calls the document something else. */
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
  /** Of its text, for lists; older entries have none. */
  beginning?: string;
  projectId: string | null;
  /** From the profile's folder on. */
  documentPath: string;
  /** The name of the file with its text, without ".json". */
  safeFilename: string;
};

/** "George A. Romero's Films" and "Plan 2.1" end in no kind of file. */
const FILE_ENDING = /\.(?=\d*[a-z])[a-z\d]{1,10}$/i;

/** What a document is called from the name of its file. */
export function titleOfSource(sourceName: string): string {
  return sourceName.replace(FILE_ENDING, '');
}

export type IngestedDocumentsIndex = {
  version: string;
  createdAt: string;
  lastUpdated: string;
  /** As they were first added. */
  documents: IngestedDocumentEntry[];
};

/** With the part of its text in which the words stand that were looked for. */
export type FoundDocument = IngestedDocumentEntry & { passage?: string };

/** The answer of `/api/list-ingested-documents`, with `q` of those that were found. */
export type IngestedDocumentsList = {
  success: true;
  documents: FoundDocument[];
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

/** Why a PDF is refused that holds nothing but pictures. */
export const NO_TEXT_IN_PDF = 'Failed to extract text from PDF (empty result)';

/** What became of a document that was added. */
export type DocumentIngestion = {
  success: true;
  documentId: string;
  /** The same was there already, and this one has taken its place. */
  isKnown?: true;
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
