import { readToolName } from '../chat/payload-inspection.js';
import type { ToolDefinition } from '../chat/tool-converters.js';
import type { RoundAnswer, RoundMessage, RoundRequest } from './model-round.js';

/** How the providers name the tool that they refuse a request for: by its place in the list. */
const REFUSED_PLACE = /\btools\[\d+\]\.function_declarations\[(\d+)\]|\btools[.[](\d+)\b/;

const ABOUT_PICTURES = /\b(image|vision)/i;

/**
 * A provider refuses a whole request over a single tool, and each takes other schemas. Some models refuse it over a
 * picture that a tool has given. Neither may cost the answer: it is left out from then on, and the rest sent again.
 */
export function createRefusalMemory() {
  const refusedTools = new Set<string>();
  const blindModels = new Set<string>();

  return async function playWithoutRefused(
    provider: string,
    request: RoundRequest,
    play: (request: RoundRequest) => Promise<RoundAnswer>,
  ): Promise<RoundAnswer> {
    const model = `${provider} ${request.model}`;
    const tools = request.tools?.filter((tool) => !refusedTools.has(identify(provider, tool)));
    const messages = blindModels.has(model) ? request.messages.map(withoutPictures) : request.messages;
    let sent: readonly unknown[] = [];
    try {
      return await play({
        ...request,
        messages,
        tools,
        onSend(body) {
          sent = body.tools;
          request.onSend?.(body);
        },
      });
    } catch (error) {
      const refused = sent[findRefusedPlace(error)];
      const tool = refused ? tools?.find(({ name }) => name === readToolName(refused)) : undefined;
      if (tool) refusedTools.add(identify(provider, tool));
      else if (messages.some(hasPictures) && isAboutPictures(error)) blindModels.add(model);
      else throw error;
      return playWithoutRefused(provider, request, play);
    }
  };
}

/** With its schema, since a later version of the tool may be in order. */
function identify(provider: string, { name, parameters }: ToolDefinition): string {
  return `${provider} ${name} ${JSON.stringify(parameters)}`;
}

function findRefusedPlace(error: unknown): number {
  const { status, message, param }: Record<string, unknown> = Object(error);
  const [, declaration, place] = (status === 400 && REFUSED_PLACE.exec(`${param} ${message}`)) || [];
  return Number(declaration ?? place ?? -1);
}

function isAboutPictures(error: unknown): boolean {
  const { status, message }: Record<string, unknown> = Object(error);
  return status !== undefined && ABOUT_PICTURES.test(String(message));
}

function hasPictures(message: RoundMessage): boolean {
  return 'answer' in message && message.results.some(({ images }) => images?.length);
}

function withoutPictures(message: RoundMessage): RoundMessage {
  if (!('answer' in message)) return message;
  return { ...message, results: message.results.map((result) => ({ ...result, images: [] })) };
}
