/** The answer of `/api/import-onenote-pdfs`. */
export type OneNotePdfImport = {
  imported: number;
  total: number;
  results: { file: string; ok: true; id: string }[];
  errors: { file: string; error: string }[];
};

/** The answer of `/api/import-onenote-zip`. */
export type OneNoteZipImport = {
  /** Pages, pictures and other files that are worth finding. */
  indexed: number;
  /** All entries of the archive, with its folders. */
  total: number;
  notebook: string;
  /** Null when the archive could not be unpacked to its end. */
  extractedPath: string | null;
  extractedFiles: number;
  /** Where the user's exporter has worked, if there is one. */
  markdownPath: string | null;
  conversionProblem?: ConversionProblem;
};

/** Why the user's exporter has written no pages, or not all of them. */
export type ConversionProblem = 'missing' | 'failed' | 'no-pages' | 'stopped';

/** The errand by which the exporter can be stopped. */
export const NOTEBOOK_EXPORTER = 'notebook-exporter';
