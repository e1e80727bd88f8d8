import { decodeAddress } from '#shared/texts/decode-address.js';
import { PICTURE_NAME } from '#shared/values/picture-type.js';
import { cleanHtmlToText, decodeHtmlEntities } from './html-text.js';

/** One prompt with its answer. */
export type GeminiActivityEntry = {
  /** ISO 8601. */
  timestamp: string;
  userMessage: string;
  aiResponse: string;
  /** The address of the chat. Some cards belong to none. */
  chat?: string;
  /** Names of the pictures that came with the prompt. */
  attachedImages: string[];
  /** Names of all other files that did. */
  attachedFiles: string[];
  /** Every picture of the card that lies beside the page. */
  images: string[];
  /** The one that the answer shows. */
  previewImage?: string;
};

/** What a card tells, be it of a page or of a JSON file. */
type Card = {
  timestamp: string;
  /** "Prompted How far is it?" */
  heading: string;
  answerHtml: string;
  /** All that may show pictures. */
  html: string;
  /** Holds the address of the chat. */
  link: string;
  attachedFiles: string[];
};

const PROMPT_WORDS = /^\s*(?:Prompted|Eingegebener Prompt:|送信したメッセージ:)(?:\s+|$)/;
const CHAT_ADDRESS = /https:\/\/gemini\.google\.com\/[\w-]+\/[\w/-]+/;
const ELSEWHERE = /^(?:[a-z][a-z\d+.-]*:|[\\/])/i;

/** Nothing for a card that holds neither a prompt nor an answer, such as "Selected preferred draft". */
export function toActivityEntry(card: Card): GeminiActivityEntry | undefined {
  const { timestamp, heading, answerHtml, html, link } = card;
  const chat = CHAT_ADDRESS.exec(link)?.[0];
  // In a language whose words are not known, they stay with the prompt.
  const isPrompt = PROMPT_WORDS.test(heading) || chat !== undefined;
  const userMessage = isPrompt ? heading.replace(PROMPT_WORDS, '').trim() : '';
  const aiResponse = cleanHtmlToText(answerHtml);
  if (!userMessage && !aiResponse) return undefined;

  const attachedImages = card.attachedFiles.filter((name) => PICTURE_NAME.test(name));
  const shown = [...html.matchAll(/<img\b[^<>]*?\ssrc="([^"]*)"/gi)].map(([, source = '']) => source);
  const preview = /<img src="([^"]*)" class="image-preview">/.exec(html)?.[1];
  return {
    timestamp,
    userMessage: detach(userMessage),
    aiResponse: detach(aiResponse),
    chat: chat && detach(chat),
    attachedImages,
    attachedFiles: card.attachedFiles.filter((name) => !PICTURE_NAME.test(name)),
    images: [...new Set([...attachedImages, ...shown.map(toFileName)])].filter(
      (name) => !ELSEWHERE.test(name),
    ),
    previewImage: preview && toFileName(preview),
  };
}

/** A part of a text keeps the whole of it in memory, here all pages of a large export. */
function detach(text: string): string {
  return Buffer.from(text).toString();
}

/** Addresses in a page are escaped twice. */
export function toFileName(address: string): string {
  return decodeAddress(decodeHtmlEntities(address));
}
