import { errorMessage } from '#shared/values/unknown-values.js';
import { readDocxText, readFormattedText } from '../../utils/imports/documents/document-text.js';
import { isOldOffice } from '../../utils/imports/documents/old-word-text.js';
import { Refusal } from '../../utils/system/http/refusal.js';

/** The text of an uploaded Word document; refuses what is none. */
export function readWordUpload({ buffer, originalname }: Express.Multer.File): Promise<string> {
  if (/\.docx$/i.test(originalname)) return readDocx(buffer);
  if (/\.doc$/i.test(originalname)) return readDoc(buffer, originalname);
  throw new Refusal(400, 'Unsupported file type. Use .docx or .doc');
}

async function readDocx(bytes: Buffer): Promise<string> {
  const fail = (reason: string): never => {
    throw new Refusal(415, `Failed to extract .docx: ${reason}`);
  };
  // Word puts what it encrypts into the container of its older files.
  if (isOldOffice(bytes)) return fail('it is protected by a password, or a .doc file');
  const text = await readDocxText(bytes).catch((error: unknown) => fail(errorMessage(error)));
  return text ?? fail('word/document.xml not found in .docx');
}

/** These may be RTF, a web page, or what Word wrote before 2007. */
async function readDoc(bytes: Buffer, name: string): Promise<string> {
  const text = await readFormattedText(bytes, name).catch((error: unknown) => {
    if (isOldOffice(bytes)) return null;
    throw new Refusal(415, `Failed to extract .doc: ${errorMessage(error)}`);
  });
  if (text !== null) return text;
  throw new Refusal(415, 'Legacy .doc (binary) not supported yet. Please save as .docx and retry.');
}
