import { posix } from 'node:path';
import type { DocumentParts } from '../document-parts.js';
import { readXml } from './read-xml.js';

export type Relation = { id: string; type: string; target: string };

/** What a part of an office document calls by the ids of its relations. */
export async function readRelations(parts: DocumentParts, part: string): Promise<Relation[]> {
  const folder = posix.dirname(part);
  const xml = await parts.read(`${folder}/_rels/${posix.basename(part)}.rels`);
  const relations: Relation[] = [];
  readXml(xml ?? '', {
    open(_name, { Id = '', Type = '', Target = '' }) {
      if (Target) relations.push({ id: Id, type: Type, target: posix.resolve('/', folder, Target).slice(1) });
    },
  });
  return relations;
}
