/*
 * Gathers points and their connections in one pass over the XML, then walks down from the
 * document's point to write the list.
 */
import { readXml } from './read-xml.js';

type Place = { text: string; children: { id: string; order: number }[] };

/** The words of a diagram as a list, with what hangs on a word below it. */
export function readDiagramText(xml: string): string {
  const places = new Map<string, Place>();
  let top = '';
  let place: Place | undefined;
  let isText = false;
  readXml(xml, {
    // Points and connections without a type count as nodes. A connection is dropped unless its
    // source was read before it.
    open(name, { modelId = '', type = 'node', srcId = '', destId = '', srcOrd }) {
      isText = name === 't';
      if (name === 'pt') {
        place = { text: '', children: [] };
        places.set(modelId, place);
        if (type === 'doc') top = modelId;
      } else if (name === 'cxn' && /^(?:node|parOf)$/.test(type))
        places.get(srcId)?.children.push({ id: destId, order: Number(srcOrd) });
    },
    close(name) {
      isText = false;
      // Keeps the words of neighbouring paragraphs apart; write() trims the surplus.
      if (name === 'p' && place) place.text += ' ';
    },
    text(words) {
      if (isText && place) place.text += words;
    },
  });

  const lines: string[] = [];
  write(top, 0);
  return lines.join('\n');

  function write(id: string, depth: number): void {
    const place = places.get(id);
    // A damaged diagram may hang on itself.
    places.delete(id);
    const text = place?.text.replace(/\s+/g, ' ').trim();
    // Children of the top, at depth 1, stand unindented; depth 3 gets four spaces. A place without
    // text writes no line, yet its children still go one deeper.
    if (text) lines.push(`${'  '.repeat(Math.max(0, depth - 1))}- ${text}`);
    for (const child of place?.children.sort((a, b) => a.order - b.order) ?? []) write(child.id, depth + 1);
  }
}
