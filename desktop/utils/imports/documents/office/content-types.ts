import { addToGroup } from '#shared/values/group-by.js';
import type { DocumentParts } from '../document-parts.js';
import { readXml } from './read-xml.js';

/** The parts of an office document by their types, such as "footnotes": programs are free to name them as they like. */
export async function findContent(parts: DocumentParts, family: string): Promise<Map<string, string[]>> {
  const contents = new Map<string, string[]>();
  readXml((await parts.read('[Content_Types].xml')) ?? '', {
    open(_name, { ContentType = '', PartName = '' }) {
      const type = ContentType.split(`${family}.`)[1]?.replace(/\+xml$/, '');
      if (!type || !PartName) return;
      addToGroup(contents, type, PartName.replace(/^\//, ''));
    },
  });
  return contents;
}
