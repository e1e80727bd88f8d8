/*
 * Lets a model list the dated events of the user's life and add new ones. A list joins two
 * sources, timeline events and dated keystones, drops doubles, and then filters, sorts and cuts
 * them. Adding works out the precision from the form of the date, stores the event with its
 * origins and only then records the change. Both tools take dates as text, in forms that sort
 * correctly as they stand.
 */
import { EVENT_PRECISIONS, type TimelineEvent, type TimelineKeystone } from '#shared/profile/timeline.js';
import { cutText } from '#shared/texts/cut-text.js';
import { createPhraseFilter } from '#shared/texts/folded-pattern.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { findOutsideOrigin } from '#store/imports/imported.js';
import { keystoneMark } from '#store/privacy/marked-record.js';
import { keepMarks } from '#store/privacy/told-passages.js';
import { isInRange, validateEventDate } from '../../knowledge/timeline/event-fields.js';
import { createTimeline } from '../../knowledge/timeline/timeline.js';
import { readCount, readText, requireText } from './arguments.js';
import { type BuiltInTool, findOrigins, type ToolCall } from './built-in-tool.js';
import { describeParameters, integer, text } from './parameters.js';

const DATE_FORM = 'YYYY, YYYY-MM or YYYY-MM-DD';
/** By this the interface knows what came from a chat. */
const CHAT_SOURCE = { kind: 'conversation', id: 'tool-added' };

export const timelineTools: BuiltInTool[] = [
  {
    name: 'get_timeline',
    description: "Lists dated events of the user's life, the earliest first.",
    parameters: describeParameters({
      from: text(DATE_FORM),
      to: text(),
      query: text(),
      limit: integer(),
    }),
    needsYes: false,
    run: listTimeline,
  },
  {
    name: 'add_timeline_event',
    description: "Adds an event to the timeline of the user's life, once they have said yes to this one.",
    parameters: describeParameters(
      {
        content: text('One sentence in the past tense'),
        eventDate: text(`As precise as the user was: ${DATE_FORM}`),
      },
      ['content', 'eventDate'],
    ),
    needsYes: false,
    run: addTimelineEvent,
  },
];

/**
 * Bounds or words that are left out become empty texts, which set no limit.
 */
async function listTimeline(args: JsonRecord, call: ToolCall) {
  const from = readText(args, 'from') ?? '';
  const to = readText(args, 'to') ?? '';
  const isAskedFor = createPhraseFilter(readText(args, 'query') ?? '');
  const { events, keystones } = await createTimeline(call).listEventsAndDatedKeystones();
  // A keystone that an event refers to is told through that event; listing both would show it
  // twice. Events without a keystone only add undefined to the set, which matches no id.
  const promoted = new Set(events.map(({ keystoneId }) => keystoneId));
  const current = keystones.filter(({ id, status }) => status === 'active' && !promoted.has(id));
  const describe = ({ id, eventDate, content }: TimelineEvent | TimelineKeystone) => ({
    id,
    eventDate,
    content,
  });
  // Sorting as text works because the forms run from year to day: "1980" comes before
  // "2018-01-31", and "2019" before "2019-05". Marks are put on before the filters, while the
  // whole event is still at hand.
  const found = [
    ...events.map((event) => keepMarks({ ...describe(event), ...readOrigin(event) }, event, { data: event })),
    ...current.map((keystone) => keepMarks(describe(keystone), { madeFrom: [keystoneMark(keystone.id)] })),
  ]
    .filter(({ eventDate }) => isInRange(eventDate, from, to))
    .filter(({ content }) => isAskedFor(content))
    .sort((a, b) => a.eventDate!.localeCompare(b.eventDate!));
  const limit = readCount(args, 'limit', { fallback: 50, max: 200 });
  // The order is earliest first, so cutting from the end keeps the latest: of three events, a
  // limit of 1 leaves the last. The total is counted before the cut. The limit has to be at least
  // 1, since slice(-0) would return everything.
  return { total: found.length, events: found.slice(-limit) };
}

/** Of an event that a model has noted after reading what others had written. */
function readOrigin({ tags }: TimelineEvent) {
  const origin = findOutsideOrigin({ type: 'timeline_event', tags: [...tags] });
  // Without an outside origin this gives a falsy value, and spreading that adds no readFrom to the
  // event.
  return origin && { readFrom: [origin] };
}

async function addTimelineEvent(args: JsonRecord, call: ToolCall) {
  const content = requireText(args, 'content');
  const eventDate = requireText(args, 'eventDate');
  // validateEventDate returns something truthy for a date that does not fit. The first precision
  // without such a result is taken, so a model need not name one; "May 2019" fits none and is
  // refused.
  const eventPrecision = EVENT_PRECISIONS.find((precision) => !validateEventDate(eventDate, precision));
  if (!eventPrecision) throw new Error(`eventDate must be given as ${DATE_FORM}`);
  const event = await createTimeline(call).addEvent({
    content,
    eventDate,
    eventPrecision,
    sources: [CHAT_SOURCE],
    madeFrom: await findOrigins(call, content),
  });
  // Comes after the event is stored, so a failed addition leaves no record of a change.
  call.recordChange('timeline', `Added event: ${cutText(content, 60)}`);
  return { success: true, id: event.id, content: event.content, eventDate };
}
