export const DOCUMENT_ENDINGS = ['.pdf', '.docx', '.txt', '.md', '.markdown'];

/** Whether events can be looked for in a file of this name. */
export function isTimelineDocumentFile(name: string): boolean {
  return DOCUMENT_ENDINGS.some((ending) => name.toLowerCase().endsWith(ending));
}
