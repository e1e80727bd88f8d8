export type JsonItem = {
  /** Of a member of the outermost object. */
  key?: string;
  value: unknown;
};

type Options = {
  /** Members of the outermost object whose lists are read item by item as well. */
  listKeys?: readonly string[];
  /** The text is a script that assigns the value: `window.name = […]`. */
  isScript?: boolean;
};

const [QUOTE, BACKSLASH, COMMA, COLON, EQUALS] = Buffer.from('"\\,:=');
const [LIST_START, LIST_END, OBJECT_START, OBJECT_END] = Buffer.from('[]{}');

/**
 * Reads the items of a list, or the members of an object, one after the other: exports are single lines of hundreds of
 * megabytes. Throws where the text is no JSON, and at its end when it is cut short.
 */
export async function* readJsonItems(
  chunks: AsyncIterable<Buffer>,
  options: Options = {},
): AsyncGenerator<JsonItem> {
  const scanner = createScanner(options);
  for await (const chunk of chunks) yield* scanner.scan(chunk);
  scanner.end();
}

function createScanner({ listKeys = [], isScript = false }: Options) {
  /** What ends the value whose items are read, and the list in it, as far as the text is inside them. */
  const closers: (number | undefined)[] = [];
  /** What was passed since the last item. */
  let parts: Buffer[] = [];
  let key: string | undefined;
  let depth = 0;
  let isInText = false;
  let isEscaped = false;
  let isBeforeValue = isScript;
  let hasEnded = false;

  function scan(chunk: Buffer): JsonItem[] {
    const items: JsonItem[] = [];
    let start = 0;
    for (let place = 0; place < chunk.length; place++) {
      const byte = chunk[place];
      if (isBeforeValue) {
        if (byte !== EQUALS) continue;
        isBeforeValue = false;
        start = place + 1;
      } else if (isInText) {
        if (isEscaped) isEscaped = false;
        else if (byte === BACKSLASH) isEscaped = true;
        else if (byte === QUOTE) isInText = false;
      } else if (byte === QUOTE) {
        isInText = true;
      } else if (byte === LIST_START || byte === OBJECT_START) {
        if (depth === 0 && isContainer(byte)) {
          if (!isBlank(takeText(place))) throw new SyntaxError('The file is no JSON');
          closers.push(byte === LIST_START ? LIST_END : OBJECT_END);
        } else depth++;
      } else if (byte === LIST_END || byte === OBJECT_END) {
        if (depth > 0) depth--;
        else {
          takeItem(place);
          if (closers.pop() !== byte) throw new SyntaxError('The file is no JSON');
          hasEnded = closers.length === 0;
        }
      } else if (depth === 0 && byte === COMMA) {
        takeItem(place);
      } else if (depth === 0 && byte === COLON) {
        key = String(JSON.parse(takeText(place)));
      }
    }
    if (!isBeforeValue) parts.push(chunk.subarray(start));
    return items;

    function takeText(end: number): string {
      const text = Buffer.concat([...parts, chunk.subarray(start, end)]).toString();
      parts = [];
      start = end + 1;
      return text;
    }

    function takeItem(end: number) {
      const text = takeText(end);
      // Behind the last item, and behind a list that was read item by item.
      if (isBlank(text)) return;
      const value: unknown = JSON.parse(text);
      items.push(closers.at(-1) === OBJECT_END ? { key, value } : { value });
    }
  }

  function isContainer(byte: number | undefined): boolean {
    if (closers.length === 0) return !hasEnded;
    const isMember = closers.length === 1 && closers[0] === OBJECT_END;
    return byte === LIST_START && isMember && listKeys.includes(key ?? '');
  }

  function end() {
    const rest = Buffer.concat(parts).toString();
    if (closers.length > 0 || isInText) throw new SyntaxError('The file is cut short');
    if (!hasEnded && JSON.parse(rest) === null) throw new TypeError('The file holds no data');
    if (hasEnded && !isBlank(rest.replace(';', '')))
      throw new SyntaxError('The file holds more than one value');
  }

  return { scan, end };
}

/** Also where the mark that begins some files stands: it counts as white space. */
function isBlank(text: string): boolean {
  return text.trim() === '';
}
