import type { WorkSlices } from '#base/processes/work-slices.js';
import { toLine } from '#shared/texts/to-line.js';
import { isRecord, type JsonRecord, listOf, textOf } from '#shared/values/unknown-values.js';
import { type PageElement, textOfElement, walkElements } from './page-element.js';

export type PageFacts = {
  /** Empty when the page has none. */
  title: string;
  author?: string;
  /** As the page writes it. */
  publishedAt?: string;
};

/** What a page says about itself, to search engines rather than to readers. */
export async function readFacts(page: PageElement, slices: WorkSlices): Promise<PageFacts> {
  const notes = new Map<string, string>();
  let title = '';
  const headings: string[] = [];
  let byline = '';
  let time = '';
  let described: JsonRecord = {};
  for (const element of walkElements(page)) {
    if (slices.isOver()) await slices.next();
    const { name, attributes } = element;
    if (name === 'meta') {
      const key = attributes.get('property') ?? attributes.get('name') ?? attributes.get('itemprop');
      if (key && !notes.has(key.toLowerCase())) {
        notes.set(key.toLowerCase(), (attributes.get('content') ?? '').trim());
      }
    } else if (name === 'title') title ||= toLine(element.children.join(''));
    else if (/^h[12]$/.test(name)) headings.push(textOfElement(element));
    else if (name === 'time') time ||= attributes.get('datetime') ?? '';
    else if (name === 'script' && attributes.get('type') === 'application/ld+json') {
      described = { ...findDated(element.children.join('')), ...described };
    }
    if (/^author$/.test(attributes.get('rel') ?? attributes.get('itemprop') ?? '')) {
      byline ||= textOfElement(element);
    }
  }

  const note = (...keys: string[]) => keys.map((key) => notes.get(key)).find(Boolean);
  const author = readName(described.author) || note('author', 'dc.creator', 'parsely-author') || byline;
  const publishedAt =
    textOf(described.datePublished) ||
    note('article:published_time', 'datepublished', 'date', 'dc.date', 'parsely-pub-date') ||
    time;
  return {
    title: note('og:title') || findHeading(title, headings) || title || headings[0] || '',
    ...(author && { author }),
    ...(publishedAt && { publishedAt }),
  };
}

/** The heading that the page's title repeats, as that often names the site, too. */
function findHeading(title: string, headings: string[]): string | undefined {
  return headings.find((heading) => heading.length > 2 && title.includes(heading));
}

/** The article among the things that a page describes in linked data. */
function findDated(json: string): JsonRecord {
  try {
    const described: unknown = JSON.parse(json);
    const things = [described, isRecord(described) ? described['@graph'] : undefined].flat();
    return things.filter(isRecord).find(({ datePublished }) => datePublished) ?? {};
  } catch {
    // Pages hold broken data, and are read all the same.
    return {};
  }
}

function readName(author: unknown): string {
  const names = (Array.isArray(author) ? listOf(author) : [author]).map((one) =>
    isRecord(one) ? textOf(one.name) : textOf(one),
  );
  return names.filter(Boolean).join(', ');
}
