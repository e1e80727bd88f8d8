import type { JsonRecord } from '../values/unknown-values.js';

/** What a running turn of the assistant tells, in its order. The caller that shows the turn adds its own events. */
export type TurnEvent =
  /** Whether a local model sees pictures itself. */
  | { type: 'vision-status'; engine: 'sidecar'; model: string; seeing: boolean }
  | { type: 'vision-status'; engine: 'fallback'; error: string }
  /** What was read in the user's picture for a local model that cannot see. */
  | { type: 'ocr-status'; used: true; confidence: number; chars: number }
  | { type: 'ocr-status'; used: false; reason: 'no-text' | 'engine-unavailable' }
  /** The next piece of what the model thinks, or says. */
  | { type: 'thinking-delta' | 'delta'; text: string }
  | { type: 'tool-start'; tool: { id: string; name: string; args: JsonRecord }; textPosAtCall: number }
  | {
      type: 'tool-result';
      tool: { id: string; name: string };
      status: ToolCallRecord['status'];
      result: string;
    };

/** A call that was made. One that broke off, or that the turn had made before, is not made and leaves no record. */
export type ToolCallRecord = {
  id: string;
  name: string;
  args: JsonRecord;
  /** Shortened. Only the model gets all of it. */
  result: string;
  status: 'success' | 'error';
  /** How much of the reply's text stood there when the model made the call. */
  textPosAtCall: number;
};
