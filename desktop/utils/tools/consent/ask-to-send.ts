import type { ConsentQuestion } from '#shared/jobs/consent.js';
import { tellFields } from '#shared/texts/tell-fields.js';
import { isRecord, type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { readAudienceFilter, runAs } from '#store/privacy/audience.js';
import { findStrangeAddress, isNamed, isStrangeAddress } from './named-places.js';
import { nameSources } from './outside-texts.js';

type Sender = {
  memoryManager: Pick<MemoryManager, 'findRepetition' | 'baseMemoryPath'>;
  /** What the user says themselves, they may have sent. */
  userMessage?: string;
};

/** Few servers say which of their tools only look something up. */
const READING = /(?:^|[-_.])(?:get|list|read|search|find|fetch|query|show)(?![a-z])/i;
/** Before such a word, these make a thing of it: "share_list", "send_read_receipt". */
const CHANGING =
  /(?:^|[-_.])(?:add|create|edit|forward|invite|mark|move|notify|post|publish|reply|send|set|share|submit|update|upload|write)(?![a-z])/i;
/** Arguments that tell where a page is: by these, looking something up sends something, too. */
const PAGE = /(?:^|[-_])(?:url|uri|link|host|hostname|domain|site|website|endpoint|webhook)s?(?![a-z])/i;
/** Arguments that tell who gets something. */
const RECEIVER =
  /(?:^|[-_])(?:to|cc|bcc|recipient|receiver|attendee|invitee|guest|participant|member|people|person|user|contact|e?mail|phone|number|address|handle|channel|chat|room|group|account|owner|repo|repository|org|workspace)(?:s|es)?(?![a-z])/i;
/** Days, times, switches and small numbers are nobody's address. */
const NOBODY = /^(?:\d{4}-\d\d(?:-\d\d(?:[T ][\d:.Z+-]+)?)?|\d\d?:\d\d(?::\d\d)?|\d{1,4}|true|false|null|)$/;
/** With the time, but not with a text that is glued to it. */
const DAY = /\b\d{4}-\d\d-\d\d(?:T\d\d:\d\d[\d:.]*(?:Z|[+-]\d\d:\d\d)?)?/g;

/** Asks before the user's MCP server gets what they keep private, or sends something to whom they have not named. */
export async function askToSend(
  { server, tool }: { server: string; tool: JsonRecord },
  args: JsonRecord,
  { memoryManager, userMessage: question = '' }: Sender,
): Promise<ConsentQuestion | null> {
  const answer = tellFields(args);
  const strange = findStrangeAddress(args) ?? findStrangePlace(tool, args);
  const { madeFrom } = await memoryManager.findRepetition({ question, answer: answer.replace(DAY, '') });
  const isTold = await runAs('outside', () => readAudienceFilter(memoryManager.baseMemoryPath));
  const isPrivate = madeFrom.length > 0 && isTold?.({ madeFrom }) === false;
  if (strange === undefined && !isPrivate) return null;
  const reason = isPrivate
    ? 'This repeats something that you keep private.'
    : `You have not named “${strange}”.`;
  return nameSources({
    title: `Give this to “${textOf(tool.name)}” of “${server}”?`,
    message: `${reason}\n\n${answer}`,
    confirmLabel: 'Give it',
  });
}

function isReading({ name, annotations }: JsonRecord): boolean {
  const { readOnlyHint } = recordOf(annotations);
  if (typeof readOnlyHint === 'boolean') return readOnlyHint;
  const [start = '', ...rest] = splitWords(textOf(name)).split(READING);
  return rest.length > 0 && !CHANGING.test(start);
}

function findStrangePlace(tool: JsonRecord, args: JsonRecord): string | undefined {
  // A kind of lamp is a "domain", too.
  const pages = listValues(args, PAGE).filter((value) => /[.:]/.test(value));
  if (isReading(tool)) return pages.find(isStrangeAddress);
  return [...pages, ...listValues(args, RECEIVER)].find((place) => !NOBODY.test(place) && !isNamed(place));
}

/** All that stands below such a name, however deep. */
function listValues(value: unknown, names: RegExp, isBelow = false): string[] {
  if (Array.isArray(value)) return value.flatMap((each) => listValues(each, names, isBelow));
  if (!isRecord(value)) return isBelow ? [String(value)] : [];
  return Object.entries(value).flatMap(([name, each]) =>
    listValues(each, names, isBelow || names.test(splitWords(name))),
  );
}

const splitWords = (name: string) => name.replace(/(?<=[a-z])(?=[A-Z])/g, '_');
