import type { RoundAnswer, RoundEvent, RoundMessage, RoundRequest } from '../model-rounds/model-round.js';
import { createMasks, type Masks, splitAtBegunMask } from './masks.js';
import { redactPIIMessages } from './redact-pii.js';

const NOTE =
  'Names and addresses of people are masked, as in "[PERSON 1]" and "[EMAIL 2]". Write such a mask exactly as it stands wherever you mean what it stands for: the user sees and keeps the real words.';

/** By the provider's own form of an answer, which the next round of the same turn brings along. */
const masksOfAnswers = new WeakMap<object, Masks>();

/**
 * Plays a round whose model sees masks in place of the user's names and addresses, also in what tools have found. In all that
 * it gives, these are back in their places.
 */
export async function playMasked(
  request: RoundRequest,
  play: (masked: RoundRequest) => Promise<RoundAnswer>,
): Promise<RoundAnswer> {
  const masks = findMasks(request) ?? createMasks();
  const events = request.onEvent && revealEvents(request.onEvent, masks);
  try {
    const answer = await play({ ...maskRequest(request, masks), ...(events && { onEvent: events.tell }) });
    masksOfAnswers.set(answer.state, masks);
    return revealAnswer(answer, masks, request);
  } finally {
    events?.tellRest();
  }
}

function findMasks({ messages }: RoundRequest): Masks | undefined {
  const played = messages.findLast((message) => 'answer' in message);
  return played && masksOfAnswers.get(played.answer.state);
}

function maskRequest(request: RoundRequest, masks: Masks): RoundRequest {
  const system = masks.hideAll(request.system) as RoundRequest['system'];
  const messages = request.messages.map((message) => maskMessage(message, masks));
  // A tool may find the first name, and the system text stays the same in all rounds of a turn.
  const mayMeetMasks = !masks.isEmpty() || Boolean(request.tools?.length);
  return { ...request, messages, system: mayMeetMasks ? withNote(system) : system };
}

function maskMessage(message: RoundMessage, masks: Masks): RoundMessage {
  if (!('answer' in message)) {
    return redactPIIMessages([message], message.role === 'assistant' ? masks.hideNames : masks.hide)[0]!;
  }
  const { remarks, results } = message;
  return {
    ...message,
    results: results.map((outcome) => ({ ...outcome, result: masks.hideAll(outcome.result) })),
    remarks: redactPIIMessages([{ content: remarks }], masks.hide)[0]!.content,
  };
}

function withNote(system: RoundRequest['system']): RoundRequest['system'] {
  if (Array.isArray(system)) return [...system, { text: NOTE }];
  return system ? `${system}\n\n${NOTE}` : NOTE;
}

function revealAnswer(answer: RoundAnswer, masks: Masks, { json }: RoundRequest): RoundAnswer {
  const { texts, thoughts, toolCalls, refusal } = answer;
  // A name may stand on two lines, which no text within JSON does.
  const write = json && ((value: string) => JSON.stringify(value).slice(1, -1));
  return {
    ...answer,
    texts: texts.map((text) => masks.reveal(text, write)),
    thoughts: masks.revealAll(thoughts),
    toolCalls: toolCalls.map((call) => ({ ...call, arguments: masks.revealAll(call.arguments) })),
    ...(refusal && { refusal: masks.revealAll(refusal) }),
  };
}

type TextEvent = Extract<RoundEvent, { type: 'text' | 'thinking' }>;

/** A mask may come in two parts, so the beginning of one waits for the next event. */
function revealEvents(onEvent: (event: RoundEvent) => void, masks: Masks) {
  let held: TextEvent | undefined;

  function tellRest(): void {
    if (held) onEvent(held);
    held = undefined;
  }

  function tell(event: RoundEvent): void {
    if (event.type === 'text' || event.type === 'thinking') {
      tellText(event);
    } else {
      if (event.type === 'tool-call') tellRest();
      onEvent(event);
    }
  }

  function tellText(event: TextEvent): void {
    if (event.isNewPiece || event.type !== held?.type) tellRest();
    const isNewPiece = held?.isNewPiece ?? event.isNewPiece;
    const [whole, begun] = splitAtBegunMask((held?.text ?? '') + event.text);
    if (whole) onEvent({ ...event, text: masks.reveal(whole), isNewPiece });
    held = begun ? { ...event, text: begun, isNewPiece: isNewPiece && !whole } : undefined;
  }

  return { tell, tellRest };
}
