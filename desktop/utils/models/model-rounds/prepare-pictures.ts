import { COMMON_TYPES, preparePictureForModel } from '../../system/images/picture-for-model.js';
import { type ImageBlock, isImageBlock } from '../chat/image-parts.js';
import type { RoundMessage, RoundRequest } from './model-round.js';

type Prepared = WeakMap<ImageBlock, Promise<ImageBlock>>;

/** The rounds of a turn hold the same pictures. */
const prepared: Prepared = new WeakMap();
const preparedForAll: Prepared = new WeakMap();

/** The request with all its pictures in a form that the provider takes, however they were attached. */
export async function preparePictures(provider: unknown, request: RoundRequest): Promise<RoundRequest> {
  const takesMost = provider === 'anthropic' || provider === 'openai' || provider === 'google';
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
    const known = takesMost ? prepared : preparedForAll;
    const ready = known.get(block) ?? convert(block);
    known.set(block, ready);
    return ready;
  }

  async function convert(block: ImageBlock): Promise<ImageBlock> {
    try {
      const bytes = Buffer.from(block.source.data, 'base64');
      const { source } = await preparePictureForModel(bytes, takesMost ? undefined : COMMON_TYPES);
      return { ...block, source };
    } catch {
      // The provider says better what is wrong with it.
      return block;
    }
  }
}
