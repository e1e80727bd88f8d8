import type { GeminiActivityEntry } from './activity-entry.js';

/** Which pictures the memories of a prompt and of its answer show. */
export function findPictures({ userMessage, images, attachedImages, previewImage }: GeminiActivityEntry) {
  const isShownWithPrompt = userMessage.includes('[Image') || previewImage !== undefined;
  const prompt = isShownWithPrompt ? images : attachedImages;
  const isOfAnswer = (name: string) => name === previewImage || !prompt.includes(name);
  return { prompt, answer: userMessage ? images.filter(isOfAnswer) : images };
}
