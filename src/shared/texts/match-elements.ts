type MatchedElement = {
  /** In small letters. */
  name: string;
  /** What its tag says behind the name. */
  attributes: string;
  content: string;
  /** Where its tag begins, its content, and what follows the element. */
  start: number;
  contentStart: number;
  end: number;
};

/**
 * The elements of these names, such as "strong|b", each up to the next end tag of its name. A pattern such as
 * `/<p>([\s\S]*?)<\/p>/g` would read to the end of the text anew at each of 10,000 tags that nobody has closed.
 */
export function* matchElements(html: string, names: string): Generator<MatchedElement> {
  const tags = new RegExp(`<(${names})(?=[\\s/>])([^<>]*)>`, 'gi');
  const unclosed = new Set<string>();
  for (let tag = tags.exec(html); tag; tag = tags.exec(html)) {
    const name = tag[1]!.toLowerCase();
    if (unclosed.has(name)) continue;
    const endTags = new RegExp(`</${name}>`, 'gi');
    const contentStart = tags.lastIndex;
    endTags.lastIndex = contentStart;
    const endTag = endTags.exec(html);
    if (!endTag) {
      unclosed.add(name);
      continue;
    }
    const [start, end] = [tag.index, endTags.lastIndex];
    const content = html.slice(contentStart, endTag.index);
    yield { name, attributes: tag[2]!, content, start, contentStart, end };
    tags.lastIndex = end;
  }
}

/** The text with what `write` answers in place of each such element. */
export function replaceElements(
  html: string,
  names: string,
  write: (element: MatchedElement) => string,
): string {
  let result = '';
  let position = 0;
  for (const element of matchElements(html, names)) {
    result += html.slice(position, element.start) + write(element);
    position = element.end;
  }
  return result + html.slice(position);
}
