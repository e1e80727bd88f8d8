import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { findStrangeAddresses, isNamed, isStrangeAddress, isTypedByUser, toSubject } from './named-places.js';
import { isSteeringPath } from './steering-names.js';

// The user's MCP servers call their tools and arguments as they like, and few say what a tool does.

/** Names of tools that look something up. */
const READING = /(?:^|[-_.])(?:get|list|read|search|find|fetch|query|show)(?![a-z])/i;
/** Before such a word, these make a thing of it: "share_list", "send_read_receipt". */
const CHANGING =
  /(?:^|[-_.])(?:add|create|edit|forward|invite|mark|move|notify|post|publish|reply|send|set|share|submit|update|upload|write)(?![a-z])/i;
const SENDING =
  /(?:^|[-_.])(?:send|post|share|forward|notify|publish|reply|invite|message|pay|payment|transfer)(?![a-z])/i;

const FILE = /(?:^|[-_])(?:path|file|filename|filepath|destination|target)s?(?![a-z])/i;
const WRITING =
  /(?:^|[-_.])(?:write|edit|create|move|copy|save|append|insert|replace|patch|rename|download)(?![a-z])/i;

/** Arguments that tell where a page is: by these, looking something up sends something, too. */
const PAGE = /(?:^|[-_])(?:url|uri|link|host|hostname|domain|site|website|endpoint|webhook)s?(?![a-z])/i;
/** A kind of lamp is a "domain", too, and a song has a "uri". Some write the number of a computer without dots. */
const PAGE_LOOK = /\.|:\/\/|::|:\d+$|^(?:0x[\da-f]{7,}|\d{8,10})$/i;

/** Arguments that tell who gets something. */
const RECEIVER =
  /(?:^|[-_])(?:cc|bcc|recipient|receiver|attendee|invitee|guest|participant|member|people|person|user|contact|e?mail|phone|number|address|handle|channel|chat|room|group|account|owner|repo|repository|org|workspace)(?:s|es)?(?![a-z])/i;
/** These do where something is sent. Elsewhere they are files, parts of pages, or what a thing has to do with. */
const TARGET = /(?:^|[-_])(?:to|target|destination|peer|audience|payee|beneficiary)s?(?![a-z])/i;
/** So receivers look, whatever the argument is called. */
const RECEIVER_LOOKS = [
  // Channels and people: "#boats", "@ben".
  /^[#@][A-Za-z][\w.-]+$/,
  // Phones.
  /^(?:\+|00)\d[\d ()./-]{6,}$/,
  // Chat services have ids such as "C024BE91L".
  /^[CDGUW](?=[A-Z]*\d)[A-Z\d]{8,}$/,
  // Bank accounts: "GB33 BUKB 2020 1555 5555 55".
  /^[A-Z]{2}\d\d(?: ?[A-Z\d]{4}){3,7}(?: ?[A-Z\d]{1,3})?$/,
  // Wallets.
  /^0x[\dA-Fa-f]{40}$/,
];
/** In these, such signs mean something else: "#submit", "#ffcc00". */
const SIGNS = /(?:^|[-_])(?:selector|element|colou?r|tag|label|css|style|ref|target)s?(?![a-z])/i;
/** None of these is anybody else. */
const NOBODY = [
  // Folders of this computer.
  /^(?:\.{0,2}|~)\/(?!\/).*$/,
  /^[A-Z]:[\\/].*$/i,
  /^\.$/,
  /^(?:me|self|primary)$/i,
  // Days and times.
  /^\d{4}-\d\d(?:-\d\d(?:[T ][\d:.Z+-]+)?)?$/i,
  /^\d\d?:\d\d(?::\d\d)?$/,
  // Small numbers and switches.
  /^(?:\d{1,4}|true|false|null|)$/i,
];

/** To whom and where a call of such a tool sends something, unless the user has named them. */
export function findStrangePlaces(tool: JsonRecord, args: JsonRecord): string[] {
  const isReading = isOnlyReading(tool);
  const isSending = SENDING.test(splitWords(textOf(tool.name)));

  function isPlace({ value, names }: NamedValue): boolean {
    const isCalled = (pattern: RegExp) => names.some((name) => pattern.test(name));
    if (NOBODY.some((nobody) => nobody.test(value))) return false;
    if (isCalled(PAGE) && PAGE_LOOK.test(value)) return true;
    if (isReading) return false;
    if (isCalled(RECEIVER) || (isSending && isCalled(TARGET))) return true;
    return RECEIVER_LOOKS.some((look) => look.test(value)) && !isCalled(SIGNS);
  }

  const places = listValues(args)
    .filter(isPlace)
    .map(({ value }) => value)
    .filter((place) => isStrangeAddress(place) && !isNamed(place));
  // Whoever looks for somebody's letters writes them none.
  const addresses = findStrangeAddresses(args).filter((address) => !isReading || !isMailbox(address));
  return [...new Set([...places, ...addresses].map(toSubject))];
}

/** Files that such a call would write, and other programs obey. */
export function findSteeringFiles({ name }: JsonRecord, args: JsonRecord): string[] {
  if (!WRITING.test(splitWords(textOf(name))) || isTypedByUser(args)) return [];
  const paths = listValues(args).filter(({ names }) => names.some((each) => FILE.test(each)));
  return paths.map(({ value }) => value).filter(isSteeringPath);
}

function isOnlyReading({ name, annotations }: JsonRecord): boolean {
  const { readOnlyHint } = recordOf(annotations);
  if (typeof readOnlyHint === 'boolean') return readOnlyHint;
  const [start = '', ...rest] = splitWords(textOf(name)).split(READING);
  return rest.length > 0 && !CHANGING.test(start);
}

/** With the names that it stands below, from the outermost on. */
type NamedValue = { value: string; names: string[] };

function listValues(value: unknown, names: string[] = []): NamedValue[] {
  if (Array.isArray(value)) return value.flatMap((each) => listValues(each, names));
  if (!isRecord(value)) return [{ value: String(value), names }];
  return Object.entries(value).flatMap(([name, each]) => listValues(each, [...names, splitWords(name)]));
}

const isMailbox = (address: string) => /^[^/]+@[^/]+$/.test(address);

const splitWords = (name: string) => name.replace(/(?<=[a-z])(?=[A-Z])/g, '_');
