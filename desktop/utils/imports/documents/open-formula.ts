import { type FormulaElement, writeFormula } from '#base/text/write-formula.js';

/** What deeper ones hold belongs to this one. */
const MAX_DEPTH = 200;

type Part = FormulaElement & { children: (FormulaElement | string)[] };

/** Puts a formula together while a document is read from its beginning to its end. */
export function createOpenFormula() {
  const parts: Part[] = [];
  return {
    isOpen: () => parts.length > 0,
    /** Begins the formula itself or an element of it. */
    open(name: string, attributes: Record<string, string> = {}): void {
      const around = parts.at(-1);
      const part: Part = { name, attributes: new Map(Object.entries(attributes)), children: [] };
      around?.children.push(part);
      parts.push(around && parts.length >= MAX_DEPTH ? around : part);
    },
    /** Of the innermost element, unless it has one. */
    setName(name: string): void {
      parts.at(-1)!.name ||= name;
    },
    addText(text: string): void {
      parts.at(-1)!.children.push(text);
    },
    /** Ends the innermost element. Answers the text of the formula once it is whole. */
    close(): string | undefined {
      const part = parts.pop();
      return part && parts.length === 0 ? writeFormula(part) : undefined;
    },
  };
}
