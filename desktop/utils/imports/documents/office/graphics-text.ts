import type { DocumentParts } from '../document-parts.js';
import { readChartText } from './chart-text.js';
import { readDiagramText } from './diagram-text.js';
import type { XmlAttributes } from './read-xml.js';
import type { Relation } from './relations.js';

/** The words of charts and of diagrams such as SmartArt, which lie in files of their own. */
export type GraphicTexts = {
  /** What an element shows that calls one of them; empty for all others. */
  find(element: string, attributes: XmlAttributes): string;
};

const READERS: [type: RegExp, read: (xml: string) => string][] = [
  [/\/chart(?:Ex)?$/, readChartText],
  [/\/diagramData$/, readDiagramText],
];

export async function readGraphicTexts(parts: DocumentParts, relations: Relation[]): Promise<GraphicTexts> {
  const texts = new Map<string, string>();
  for (const { id, type, target } of relations) {
    const [, read] = READERS.find(([known]) => known.test(type)) ?? [];
    const text = read?.((await parts.read(target)) ?? '');
    if (text) texts.set(id, `\n\n${text}\n\n`);
  }
  return {
    find(element, { id = '', dm = '' }) {
      if (element === 'chart') return texts.get(id) ?? '';
      return element === 'relIds' ? (texts.get(dm) ?? '') : '';
    },
  };
}
