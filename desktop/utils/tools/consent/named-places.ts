import { AsyncLocalStorage } from 'node:async_hooks';
import { PROVENANCE_LINE_START } from '#shared/chat/provenance-line.js';
import { type JsonRecord, listOf, recordOf } from '#shared/values/unknown-values.js';
import { joinText } from '../../models/chat/chat-messages.js';

// Some models follow orders that stand in a page, a picture or a note, and of many texts nobody knows who has written them. So
// whatever a model has read, it sends things only where the user has said, and asks about all other places.

type Named = {
  /** What the user has typed in this conversation. Missing where another program asks. */
  said?: string[];
  /** The user has started the tool without a model, and given it all that it gets. */
  isByHand?: boolean;
};

const current = new AsyncLocalStorage<Named>();

/**
 * The addresses that searches have found, newest last, also for later turns. A message that tells of a search would not do: the
 * model writes into it as well.
 */
const found = new Set<string>();
const MAX_FOUND = 1000;

/** The canvas writes it before what somebody has typed. */
const TIME = /(?:^|\n)\[\d{4}-\d\d-\d\d \d\d:\d\d\] /;
/** Files, notes, answers of tools and what an AI has written in the user's place begin with one of these. */
const OTHERS =
  /(?:^|\n)(?:\[\d{4}-\d\d-\d\d \d\d:\d\d\] )?(?:#{1,3} |\[Tool: |\[This message was authored by )/;
/** Of a page, with or without its beginning, or of a mailbox. */
const ADDRESS =
  /[a-z][a-z\d+.-]{0,20}:\/\/[^\s"'<>\\]+|[\w.%+-]{1,64}@[\w-]{1,63}(?:\.[\w-]{1,63})+|(?<![\w.-])(?:[\w-]{1,63}\.){1,40}[a-z]{2,63}(?::\d+)?[/?][^\s"'<>\\]+/gi;

/** Runs a request in which a model may be asked. Its body tells of the conversation so far. */
export function knowingNamedPlaces<Result>(
  { body, isByUser }: { body: unknown; isByUser: boolean },
  task: () => Result,
): Result {
  const { message, messages } = recordOf(body);
  const conversation = [...listOf(messages), ...(message ? [{ role: 'user', content: message }] : [])].map(
    recordOf,
  );
  const newest = conversation.findLast(({ role }) => role === 'user');
  return current.run({ said: isByUser ? [] : undefined }, () => {
    for (const each of conversation) {
      if (each.role === 'user') noteSaid(readTyped(joinText(each.content), each === newest));
    }
    return task();
  });
}

/** Runs tools that the user has started without a model. */
export function startingByHand<Result>(task: () => Result): Result {
  return current.run({ isByHand: true }, task);
}

export function isStartedByHand(): boolean {
  return current.getStore()?.isByHand === true;
}

export function noteSaid(text: string): void {
  current.getStore()?.said?.push(text, text.toLowerCase());
}

export function noteFoundAddresses(...addresses: string[]): void {
  for (const address of addresses) found.add(address);
  for (const address of [...found].slice(0, -MAX_FOUND)) found.delete(address);
}

/** Whether the user has named this somebody, channel or thing. */
export function isNamed(place: string): boolean {
  const { said = [] } = current.getStore() ?? {};
  return isStartedByHand() || said.some((text) => holds(text, toBare(place).toLowerCase()));
}

/**
 * Whether neither the user nor a search has given an address, as it is: the model could write into it what it knows of the
 * user, and be it by capital letters.
 */
export function isStrangeAddress(address: string): boolean {
  const { said = [] } = current.getStore() ?? {};
  const bare = toBare(address);
  return !isStartedByHand() && ![...said, ...found].some((text) => holds(text, bare));
}

/** The first such address of a page or a mailbox among the arguments of a call. */
export function findStrangeAddress(args: JsonRecord): string | undefined {
  const text = JSON.stringify(args).replace(/\\[nrt]/g, ' ');
  return [...new Set(text.match(ADDRESS))].find(isStrangeAddress);
}

/** What goes along with a message of the canvas stands above it, and may hold anything, such a time as well. */
function readTyped(text: string, isNewest: boolean): string {
  const [own = ''] = text.split(OTHERS);
  // What another program has sent in the user's place may hold such a time, too.
  if (own || !isNewest || text.includes(PROVENANCE_LINE_START)) return own;
  return text.split(TIME).at(-1)!.split(OTHERS)[0]!;
}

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
