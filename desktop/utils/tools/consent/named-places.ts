import { AsyncLocalStorage } from 'node:async_hooks';
import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { joinText } from '../../models/chat/chat-messages.js';

// Some models follow orders that stand in a page, a picture or a note, and of many texts nobody knows who has written them. So
// whatever a model has read, it sends things only where the user has said, and asks about all other places.

type Named = {
  /** What the user has typed in this conversation. Missing where another program asks. */
  said?: string[];
  conversationId?: string;
};

const current = new AsyncLocalStorage<Named>();

/** What the user has allowed until a conversation ends, by its id. */
const allowedIn = new Map<string, Set<string>>();

/**
 * The addresses that searches have found, newest last, also for later turns. A message that tells of a search would not do: the
 * model writes into it as well.
 */
const found = new Set<string>();
const MAX_FOUND = 1000;

/** What the user has put into their messages without typing it, newest last. */
const pasted: string[] = [];
const MAX_PASTED = 20;

/** The canvas writes it before what somebody has typed. */
const TIME = /(?:^|\n)\[\d{4}-\d\d-\d\d \d\d:\d\d\] /;
/** Files, notes, answers of tools and what an AI has written in the user's place begin with one of these. */
const OTHERS =
  /(?:^|\n)(?:\[\d{4}-\d\d-\d\d \d\d:\d\d\] )?(?:#{1,3} |\[Tool: |\[This message was authored by )/;
// Each begins where a word does: from every letter of a long text, the search would hold everybody up.
const WEB_ADDRESS = /(?<![a-z\d+.-])[a-z\d+.-]+:\/\/[^\s"'<>\\]+/;
const MAILBOX = /(?<![\w.%+-])[\w.%+-]+@[\w-]{1,63}(?:\.[\w-]{1,63})+/;
/** So files end, and no sites: "Node.js/React" and "index.html?raw" are no addresses. */
const FILE_ENDING =
  /[cm]?[jt]sx?|json|html?|s?css|vue|xml|ya?ml|toml|txt|csv|pdf|png|jpe?g|svg|go|java|kt|cpp|php|rb|sql|log/;
/** An address without its beginning, such as "tides.example/today". */
const SITE_AND_PATH = new RegExp(
  `(?<![\\w.-])(?:[\\w-]{1,63}\\.){1,40}(?!(?:${FILE_ENDING.source})\\b)[a-z]{2,63}(?::\\d+)?[/?][^\\s"'<>\\\\]+`,
);
const ADDRESS = new RegExp([WEB_ADDRESS, MAILBOX, SITE_AND_PATH].map(({ source }) => source).join('|'), 'gi');
const PAGE = /^(?:[a-z][a-z\d+.-]*:\/\/|(?:[\w-]+\.)+[\w-]+(?::\d+)?(?:[/?]|$))/i;

/** Runs a request in which a model may be asked. Its body tells of the conversation so far. */
export function knowingNamedPlaces<Result>(
  { body, isByUser }: { body: unknown; isByUser: boolean },
  task: () => Result,
): Result {
  const { message, messages, threadId, conversationId } = recordOf(body);
  const conversation = [...listOf(messages), ...(message ? [{ role: 'user', content: message }] : [])].map(
    recordOf,
  );
  const newest = conversation.findLast(({ role }) => role === 'user');
  const named = { said: [], conversationId: textOf(threadId) || textOf(conversationId) };
  return current.run(isByUser ? named : {}, () => {
    for (const each of conversation) {
      if (each.role === 'user') noteSaid(readTyped(withoutPasted(joinText(each.content)), each === newest));
    }
    return task();
  });
}

/** Runs a tool that the user has started without a model. `given` is what they have put in, or have read before they did. */
export function startingByHand<Result>(given: unknown, task: () => Result): Result {
  return current.run({ said: [] }, () => {
    noteSaid(...listTexts(given));
    return task();
  });
}

function noteSaid(...texts: string[]): void {
  current.getStore()?.said?.push(...texts.flatMap((text) => [text, text.toLowerCase()]));
}

/** Whether there is a conversation for which a yes can hold. */
export function isInConversation(): boolean {
  return Boolean(current.getStore()?.conversationId);
}

/** For the rest of the conversation. A subject is the words by which the user was asked for it. */
export function allowFromNowOn(subjects: string[]): void {
  const { conversationId } = current.getStore() ?? {};
  if (!conversationId) return;
  allowedIn.set(conversationId, new Set([...(allowedIn.get(conversationId) ?? []), ...subjects]));
}

export function isAllowed(subject: string): boolean {
  const { conversationId = '' } = current.getStore() ?? {};
  return allowedIn.get(conversationId)?.has(subject) === true;
}

/** What a yes for a place holds for: all pages of a site, or this very receiver. */
export function toSubject(place: string): string {
  if (!PAGE.test(place)) return place;
  const address = place.includes('://') ? place : `https://${place}`;
  return URL.canParse(address) ? new URL(address).host.replace(/^www\./, '') : place;
}

export function notePasted(text: string): void {
  pasted.push(text.replaceAll('\r\n', '\n'));
  pasted.splice(0, pasted.length - MAX_PASTED);
}

export function noteFoundAddresses(...addresses: string[]): void {
  for (const address of addresses) found.add(address);
  for (const address of [...found].slice(0, -MAX_FOUND)) found.delete(address);
}

/** Whether the user has named this somebody, channel or thing. */
export function isNamed(place: string): boolean {
  return isAllowed(toSubject(place)) || isSaid(place);
}

/** Whether all words of a call are the user's own: no page and no document had one in it. */
export function isTypedByUser(args: JsonRecord): boolean {
  return listTexts(args).every((text) => !/\p{L}/u.test(text) || isSaid(text.trim()));
}

function isSaid(words: string): boolean {
  const { said = [] } = current.getStore() ?? {};
  return said.some((text) => holds(text, toBare(words).toLowerCase()));
}

/**
 * Whether neither the user nor a search has given an address, as it is: the model could write into it what it knows of the
 * user, and be it by capital letters.
 */
export function isStrangeAddress(address: string): boolean {
  const { said = [] } = current.getStore() ?? {};
  const bare = toBare(address);
  return !isAllowed(toSubject(address)) && ![...said, ...found].some((text) => holds(text, bare));
}

/** Such addresses of pages and mailboxes among the arguments of a call. */
export function findStrangeAddresses(args: JsonRecord): string[] {
  const text = JSON.stringify(args).replace(/\\[nrt]/g, ' ');
  return [...new Set(text.match(ADDRESS))].filter(isStrangeAddress);
}

function listTexts(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(listTexts);
  return isRecord(value) ? Object.values(value).flatMap(listTexts) : [String(value)];
}

/** What goes along with a message of the canvas stands above it, and may hold anything, such a time as well. */
function readTyped(text: string, isNewest: boolean): string {
  const [own = ''] = text.split(OTHERS);
  // What another program has sent in the user's place may hold such a time, too.
  if (own || !isNewest || text.includes(PROVENANCE_LINE_START)) return own;
  return text.split(TIME).at(-1)!.split(OTHERS)[0]!;
}

const withoutPasted = (text: string) => pasted.reduce((rest, each) => rest.replaceAll(each, ' '), text);

/** People leave out how an address begins and ends. */
function toBare(address: string): string {
  return address.replace(/^(?:[a-z][a-z\d+.-]*:\/\/)?(?:www\.)?|\/$/gi, '');
}

/** Whole, and not as a part of a longer word or address. */
function holds(text: string, part: string): boolean {
  const pieces = part ? text.split(part) : [];
  return pieces.some(
    (after, place) => place > 0 && !/[\w%-]$/.test(pieces[place - 1]!) && !/^[\w%-]/.test(after),
  );
}
