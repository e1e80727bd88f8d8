import { decodeHTMLAttribute } from 'entities';
import { escapeHtml } from '#shared/texts/escape-html.js';
import { isLinkAllowed } from '#shared/values/outside-address.js';

const ELEMENTS = new Set(
  (
    'a abbr article aside b blockquote br center code col colgroup dd del div dl dt em figcaption figure font footer h1 ' +
    'h2 h3 h4 h5 h6 header hr i img ins kbd li main mark nav ol p pre s section small span strike strong sub sup table ' +
    'tbody td tfoot th thead tr u ul'
  ).split(' '),
);
const ATTRIBUTES = new Set(
  'align href src alt title colspan rowspan start class data-type data-checked'.split(' '),
);
const CHECKS: Record<string, (value: string) => boolean> = {
  href: isLinkAllowed,
  // The language of code. All others are the look of another page.
  class: (value) => /^language-\S+$/.test(value),
};

/** Nothing leaves the image as any other tag. */
export type WriteImage = (image: { src: string; alt: string }) => string | undefined;

/** A ">" between quotation marks is part of an attribute, if they are in pairs. */
const TAG = /<(\/?)([a-z][a-z0-9]*)(?=[\s/>])((?:[^<>"']|"[^"<]*"|'[^'<]*')*(?=>)|[^<>]*)>|</gi;
const ATTRIBUTE = /(?<![a-z-])([a-z-]+)\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'=`]+))/gi;
const PICTURE = /^(?:https?:|data:image\/)/i;

/**
 * Lets only harmless markup through: each tag is written anew from its name and known attributes, so that nothing comes
 * along unseen. All other tags, such as `<your-name>`, are what somebody wrote, and stay as text. What `writeImage` answers
 * stands in the place of an image, as it is.
 */
export function cleanHtml(html: string, writeImage?: WriteImage): string {
  const visible = cutOut(
    cutOut(cutOut(html, /<!--/, /-->/), /<script\b/i, /<\/script\s*>/i),
    /<style\b/i,
    /<\/style\s*>/i,
  );
  return visible.replace(TAG, (whole, slash: string, name = '', attributes = '') => {
    const element = name.toLowerCase();
    if (!ELEMENTS.has(element)) return escapeHtml(whole);
    if (slash) return `</${element}>`;
    const values = readAttributes(attributes);
    if (element === 'img') {
      const image = { src: values.get('src') ?? '', alt: values.get('alt') ?? '' };
      const written = writeImage?.(image);
      if (written !== undefined) return written;
      if (!PICTURE.test(image.src)) return nameImage(image);
    }
    const written = Array.from(values, ([key, value]) => ` ${key}="${escapeHtml(value)}"`);
    return `<${element}${written.join('')}>`;
  });
}

/** All that a page can do where it cannot show the file. */
export function nameImage({ src, alt }: { src: string; alt: string }): string {
  return escapeHtml(`![${alt}](${src})`);
}

/** Takes out what browsers hide or run. What is never closed stays, as text. */
function cutOut(html: string, start: RegExp, end: RegExp): string {
  const [before = '', ...parts] = html.split(start);
  const rests = parts.map((part) => {
    const [close] = end.exec(part) ?? [];
    return close === undefined ? part : part.slice(part.indexOf(close) + close.length);
  });
  return before + rests.join('');
}

function readAttributes(text: string): Map<string, string> {
  const values = new Map<string, string>();
  for (const [, name = '', ...quoted] of text.matchAll(ATTRIBUTE)) {
    const key = name.toLowerCase();
    const value = decodeHTMLAttribute(quoted.find((part) => part !== undefined) ?? '');
    const isKept = ATTRIBUTES.has(key) && (CHECKS[key]?.(value) ?? true);
    if (isKept) values.set(key, value);
  }
  return values;
}
