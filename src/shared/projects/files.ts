// The answers of the routes under `/api/fs/`.

/** Each entry reads "notes.md (File, 12 bytes, Modified: 1/2/2026, 10:00:00 AM)". */
export type FolderListing = { items: string[] };

/** The text of a file, or its bytes in base64. With the encoding `words`, of a PDF or Word document what it says. */
export type FileContent = { content: string };

/** The answer for a Word document: only its words, under two names. */
export type WordFileContent = FileContent & { success: true; text: string };

/** `GET /api/fs/status`: null for a file that is not there, or not any more. */
export type FileStatus = { file: { bytes: number; modifiedAt: string } | null };

/** Where a file lies on the disk. */
export type FileLocation = { absPath: string };

/** The pages of a PDF as pictures in the project; of a long one, the first of them. */
export type PdfPictures = { pageCount: number; pictures: { filePath: string; fileSize: number }[] };

export type StoredFile = {
  success: true;
  bytes: number;
  path: string;
  /** Under which path the project has the file: photos that no page can show are kept as JPEG. */
  filePath: string;
  converted: boolean;
};
