/** Written by office programs, or as a book. */
const FORMATTED = /\.(?:docx?|epub|od[pt]|pdf|pptx|rtf)$/i;
const PLAIN = /\.(?:html?|markdown|md|txt)$/i;

/** By its name, a file whose words do not stand in it as they are. */
export function isFormattedDocument(name: string): boolean {
  return FORMATTED.test(name);
}

/** By its name, a file that is there to be read. */
export function isDocument(name: string): boolean {
  return isFormattedDocument(name) || PLAIN.test(name);
}
