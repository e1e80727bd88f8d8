import type { ChatMessage } from '../chat/chat-messages.js';

/** Reads the text in pictures, for models that cannot see. Runs on this machine; no operation rejects. */
export type OcrService = {
  ocrBuffer(image: Uint8Array): Promise<OcrResult>;
  ocrBase64(image: string): Promise<OcrResult>;
  ocrDataUrl(dataUrl: string): Promise<OcrResult>;
  /** Answers a new list, in which the text of each picture stands in its place. */
  ocrMessages(messages: ChatMessage[]): Promise<OcrMessages>;
  /** These tell a model what it reads, or that it cannot see the picture. */
  buildOcrSystemNote(text: string, result: Pick<OcrResult, 'meanConfidence'>): string;
  buildNoTextNote(): string;
  buildCantSeeFallbackNote(): string;
  buildInlineOcrBlock(text: string, result: Pick<OcrResult, 'meanConfidence'>): string;
  /** Starts the engine ahead of the first picture; false when it cannot be started. */
  warm(): Promise<boolean>;
  terminate(): Promise<void>;
  isReady(): boolean;
};

export type OcrResult = {
  text: string;
  /** From 0 to 100. */
  meanConfidence: number;
  wordCount: number;
  preprocessed: boolean;
  durationMs: number;
  /** Also true when the picture holds no text. */
  ok: boolean;
  error?: string;
  /** The engine could not be started, and will read no other picture either. */
  engineFailed?: true;
};

export type OcrMessages = {
  messages: ChatMessage[];
  /** True when a picture had text. */
  used: boolean;
  /** The pictures met. */
  blocks: number;
  meanConfidence: number;
  engineFailed: boolean;
};
