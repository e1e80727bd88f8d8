import { Parser } from 'htmlparser2';
import { createOpenFormula } from '../open-formula.js';

export type XmlHandler = {
  /**
   * Answers `false` for an element of which nothing is to be told. Names come without the prefix of their namespace, which
   * programs may choose.
   */
  open(name: string, attributes: XmlAttributes, fullName: string): unknown;
  close?(name: string): void;
  text?(text: string): void;
  /** A formula, of which nothing else is told. */
  formula?(text: string): void;
};

export type XmlAttributes = Record<string, string>;

/** No program nests as deeply. For each further level the parser takes longer, and two million would take it hours. */
const MAX_DEPTH = 10_000;

/** Tells what stands in a part of a document, from its beginning to its end. */
export function readXml(xml: string, { open, close, text, formula }: XmlHandler): void {
  let depth = 0;
  let hiddenDepth = 0;
  const openFormula = createOpenFormula();
  const parser = new Parser(
    {
      onopentag(fullName, attributes) {
        if (++depth > MAX_DEPTH) throw new Error('The document is damaged.');
        const name = withoutPrefix(fullName);
        if (hiddenDepth > 0) hiddenDepth++;
        else if (openFormula.isOpen() || name === 'oMath' || name === 'math')
          openFormula.open(name, toLocalNames(attributes));
        else if (open(name, toLocalNames(attributes), fullName) === false) hiddenDepth = 1;
      },
      onclosetag(name) {
        depth--;
        if (hiddenDepth > 0) hiddenDepth--;
        else if (openFormula.isOpen()) {
          const written = openFormula.close();
          if (written) formula?.(written);
        } else close?.(withoutPrefix(name));
      },
      ontext(data) {
        if (openFormula.isOpen()) openFormula.addText(data);
        else if (hiddenDepth === 0) text?.(data);
      },
    },
    { xmlMode: true },
  );
  parser.end(xml);
}

function withoutPrefix(name: string): string {
  return name.slice(name.indexOf(':') + 1);
}

function toLocalNames(attributes: XmlAttributes): XmlAttributes {
  const local: XmlAttributes = {};
  for (const fullName in attributes) {
    const name = withoutPrefix(fullName);
    // A slide's own "id" stands beside that of its file.
    if (name !== fullName || !(name in local)) local[name] = attributes[fullName]!;
  }
  return local;
}
