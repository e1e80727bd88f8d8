import { COMMON_TYPES, preparePictureForModel } from '../../system/images/picture-for-model.js';
import { hasImageBlock, type ImageBlock, isImageBlock } from '../chat/image-parts.js';
import type { RoundAnswer, RoundMessage, RoundRequest } from './model-round.js';

/** The rounds of a turn hold the same pictures, so each is converted once. */
const createForm = (takenTypes: Parameters<typeof preparePictureForModel>[1]) => ({
  takenTypes,
  ready: new WeakMap<ImageBlock, Promise<ImageBlock>>(),
});

const FORM_OF_MOST = createForm(undefined);
const FORM_FOR_ALL = createForm(COMMON_TYPES);
/** Where none is taken as it is, each becomes a smaller JPEG. */
const SMALL_FORM = createForm([]);

/** How the providers refuse pictures, and requests that are heavy with them. */
const TOO_LARGE =
  /image_(dimensions_|file_)?too_large|image dimensions exceed|image exceeds|payload size exceeds/i;

/** The request with all its pictures in a form that the provider takes, however they were attached. */
export function preparePictures(provider: unknown, request: RoundRequest): Promise<RoundRequest> {
  const takesMost = provider === 'anthropic' || provider === 'openai' || provider === 'google';
  return convertPictures(request, takesMost ? FORM_OF_MOST : FORM_FOR_ALL);
}

/**
 * Pictures that are taken one by one can be too many or too heavy together, and the limits depend on the request. No
 * further turn of the conversation would be answered then, so they are sent again, made small.
 */
export async function playWithFittingPictures(
  request: RoundRequest,
  play: (request: RoundRequest) => Promise<RoundAnswer>,
): Promise<RoundAnswer> {
  try {
    return await play(request);
  } catch (error) {
    if (!isTooLarge(error) || !request.messages.some(hasPictures)) throw error;
    return play(await convertPictures(request, SMALL_FORM));
  }
}

function isTooLarge(error: unknown): boolean {
  const { status, code, errorCode, message }: Record<string, unknown> = Object(error);
  return status === 413 || TOO_LARGE.test(`${code} ${errorCode} ${message}`);
}

function hasPictures(message: RoundMessage): boolean {
  if (!('answer' in message)) return hasImageBlock(message.content);
  return hasImageBlock(message.remarks) || message.results.some(({ images }) => hasImageBlock(images));
}

async function convertPictures(
  request: RoundRequest,
  { takenTypes, ready }: ReturnType<typeof createForm>,
): Promise<RoundRequest> {
  const messages = await Promise.all(request.messages.map(prepareMessage));
  return { ...request, messages };

  async function prepareMessage(message: RoundMessage): Promise<RoundMessage> {
    if (!('answer' in message)) return { ...message, content: await prepareParts(message.content) };
    const { results, remarks } = message;
    return {
      ...message,
      results: await Promise.all(
        results.map(async (result) => ({
          ...result,
          ...(result.images && { images: await Promise.all(result.images.map(prepare)) }),
        })),
      ),
      ...(Array.isArray(remarks) && { remarks: (await prepareParts(remarks)) as unknown[] }),
    };
  }

  async function prepareParts(content: unknown): Promise<unknown> {
    if (!Array.isArray(content)) return content;
    return Promise.all(content.map((part) => (isImageBlock(part) ? prepare(part) : part)));
  }

  function prepare(block: ImageBlock): Promise<ImageBlock> {
    const converted = ready.get(block) ?? convert(block);
    ready.set(block, converted);
    return converted;
  }

  async function convert(block: ImageBlock): Promise<ImageBlock> {
    try {
      const bytes = Buffer.from(block.source.data, 'base64');
      const { source } = await preparePictureForModel(bytes, takenTypes);
      return { ...block, source };
    } catch {
      // The provider says better what is wrong with it.
      return block;
    }
  }
}
