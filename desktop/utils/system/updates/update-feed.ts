export const METADATA_MAX_BYTES = 8192;

export type Release = { version: string; releaseDate: string };

type FeedValues = Map<string, string>;

const SHA512 = /^[A-Za-z0-9+/]{80,}={0,2}$/;
const PLAIN_VERSION = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)$/;
const RELEASE_DATE = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d{3})?Z$/;

/** Rules for the fields of the feed's one list entry that may follow its address. */
const ENTRY_FIELDS: ReadonlyMap<string, RegExp> = new Map([
  ['sha512', SHA512],
  ['size', /^[1-9]\d{0,11}$/],
  ['isAdminRightsRequired', /^(true|false)$/],
]);

/**
 * Reads the release feed. Whatever is unusual about it makes it invalid as a whole: the reader knows exactly the
 * few lines that a release writes, and a general YAML reader would be one more thing that strangers can feed.
 */
export function parseMetadata(body: Uint8Array): Release | null {
  if (body.length === 0 || body.length > METADATA_MAX_BYTES || body.includes(0)) return null;
  let text: string;
  try {
    text = new TextDecoder('utf-8', { fatal: true }).decode(body);
  } catch {
    return null;
  }
  const values = readFeedLines(text.split(/\r?\n/));
  return values && readRelease(values);
}

/** Top-level keys as they are, those of the list entry with `files.` before them; null for an unexpected line. */
function readFeedLines(lines: string[]): FeedValues | null {
  const values: FeedValues = new Map();
  let isInFiles = false;

  for (const line of lines) {
    if (/^\s*(#|$)/.test(line)) continue;
    const match = /^(\s+-\s+|\s+)?([A-Za-z0-9]+):(.*)$/.exec(line);
    if (!match) return null;
    const [, indent, name = '', rest = ''] = match;
    const value = unquote(rest.trim());
    const key = indent ? `files.${name}` : name;
    if (values.has(key)) return null;

    if (indent?.includes('-')) {
      if (!isInFiles || name !== 'url') return null;
    } else if (indent) {
      if (!isInFiles || !values.has('files.url') || !ENTRY_FIELDS.get(name)?.test(value)) return null;
    } else if (name === 'files') {
      if (value !== '') return null;
      isInFiles = true;
    } else {
      if (!['version', 'releaseDate', 'path', 'sha512'].includes(name)) return null;
      if (name === 'sha512' && !SHA512.test(value)) return null;
      isInFiles = false;
    }
    values.set(key, value);
  }
  return values;
}

function unquote(value: string): string {
  return /^(['"])(.*)\1$/.exec(value)?.[2] ?? value;
}

function readRelease(values: FeedValues): Release | null {
  const version = values.get('version') ?? '';
  const releaseDate = values.get('releaseDate') ?? '';
  const installer = `releases/v${version}/Kestrelbay-Setup-${version}.exe`;
  const digest = values.get('sha512');
  const isValid =
    PLAIN_VERSION.test(version) &&
    isRealDate(releaseDate) &&
    values.get('path') === installer &&
    values.get('files.url') === installer &&
    digest !== undefined &&
    values.get('files.sha512') === digest;
  return isValid ? { version, releaseDate } : null;
}

/** The date reader rolls a 30 February over into March, so what it read must come out again. */
function isRealDate(text: string): boolean {
  if (!RELEASE_DATE.test(text)) return false;
  const date = new Date(text);
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(text.slice(0, 19));
}
