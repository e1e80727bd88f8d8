import type { ChatMessage } from '../../models/chat/chat-messages.js';
import type { ImageBlock } from '../../models/chat/image-parts.js';
import { preparePictureForModel } from '../../system/images/picture-for-model.js';
import type { StreamTurnOptions } from './turn-types.js';

const IMAGE_URL = /^data:([^;,]+);base64,/;

/** The conversation as a model that sees pictures gets it. */
export async function composeMessages({
  messages,
  attachedImage,
}: Pick<StreamTurnOptions, 'messages' | 'attachedImage'>): Promise<ChatMessage[]> {
  // A provider refuses the whole conversation over a blank message, which a failed turn may have left.
  const telling = messages.filter(({ content }) => typeof content !== 'string' || content.trim());
  const last = telling.at(-1);
  const image = attachedImage && (await readImage(attachedImage.dataUrl));
  if (last?.role !== 'user' || !image) return telling;
  return telling.with(-1, { role: 'user', content: [image, { type: 'text', text: last.content }] });
}

async function readImage(dataUrl: string): Promise<ImageBlock | undefined> {
  const [head, media_type] = IMAGE_URL.exec(dataUrl) ?? [];
  if (!head) return undefined;
  const data = dataUrl.slice(head.length);
  try {
    return await preparePictureForModel(Buffer.from(data, 'base64'));
  } catch {
    // The provider says better what is wrong with it.
    return { type: 'image', source: { type: 'base64', media_type, data } };
  }
}
