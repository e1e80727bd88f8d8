/*
 * Cleans an answer's text in two passes: source marks become Markdown links, then the fences
 * around letters go. The links are collected beforehand into a map from mark to links.
 */
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

type Link = { title: string; url: string };

/**
 * Matches a mark of either kind whole, such as "【3†source】", since the whole mark is the key to
 * its links.
 */
const CITATION_MARK = /\uE200[^\uE200\uE201]*\uE201|【\d+†[^【】]*】/g;
/**
 * The lookahead keeps a letter from running on into the next ":::writing" block.
 */
const LETTER = /^:::writing(\{.*\})?\n((?:(?!^:::writing)[\s\S])*?)\n:::$/gm;

/** Puts links in place of the marks that stand for an answer's sources, and takes away those around mails and letters. */
export function tidyAnswer(text: string, metadata: JsonRecord): string {
  // Must come before any replacement, as `citations` give positions in the untouched text. A mark
  // without links is removed.
  const links = findLinks(text, metadata);
  return text
    .replace(CITATION_MARK, (mark) =>
      (links.get(mark) ?? []).map(({ title, url }) => ` [${title}](${url})`).join(''),
    )
    .replace(LETTER, (_, attributes = '', letter) => {
      const subject = /\bsubject="([^"]+)"/.exec(attributes)?.[1];
      return subject ? `${subject}\n\n${letter}` : letter;
    })
    .trim();
}

function findLinks(text: string, { content_references, citations }: JsonRecord): Map<string, Link[]> {
  const links = new Map<string, Link[]>();
  for (const reference of listOf(content_references).map(recordOf)) {
    links.set(textOf(reference.matched_text), listOf(reference.items).flatMap(readLink));
  }
  for (const { start_ix, end_ix, metadata } of listOf(citations).map(recordOf)) {
    links.set(text.slice(Number(start_ix), Number(end_ix)), readLink(metadata));
  }
  return links;
}

function readLink(value: unknown): Link[] {
  const { title, url } = recordOf(value);
  if (typeof url !== 'string') return [];
  // A bracket would end the link's text.
  return [{ title: textOf(title).replace(/[[\]]/g, '') || url, url }];
}
