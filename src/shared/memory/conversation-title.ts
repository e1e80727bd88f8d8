import { withoutEmphasis } from '../markdown/emphasis.js';
import { type JsonRecord, listOf, recordOf, textOf } from '../values/unknown-values.js';

const TAG = 'title:';
const ID = /^[\da-f]{8}[-\s][-\s\da-f]{20,}$/i;

/** Claude Code calls a project by its whole path, "-home-nora-plant-lists", of which the beginning is the same for all. */
const HOME_FOLDER = /^[\s-](?:home|Users|[A-Z][\s-]+Users)[\s-][^\s-]+[\s-]+/;

/**
 * What the conversation of a record is called; empty where it has no name. The tag may hold it in small letters with "_" between
 * the words: then the title as it was given stands beside it.
 */
export function readConversationTitle({
  tags,
  data,
}: { tags?: unknown; data?: unknown } | JsonRecord): string {
  const given = textOf(recordOf(data).title);
  if (given) return given;
  const tag = listOf(tags).find((each) => textOf(each).startsWith(TAG));
  return spaceWords(textOf(tag).slice(TAG.length));
}

/**
 * The title as people read it, empty for one that tells nothing. Imports name some by their files, "boat_knot", or by nothing but
 * an id.
 */
export function nameConversation(title: string): string {
  if (ID.test(title)) return '';
  const given = withoutEmphasis(title.replace(HOME_FOLDER, '').trim());
  const name = spaceWords(given).trim();
  return name.charAt(0).toUpperCase() + name.slice(1);
}

/** Where words stand apart already, an underscore is part of one: "What does __init__ do". */
function spaceWords(title: string): string {
  return title.includes(' ') ? title : title.replaceAll('_', ' ');
}
