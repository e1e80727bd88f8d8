// What the guards tell the model, for it alone.

export const TOOL_REMINDER =
  '\n\n[Harness reminder: this message asks for an action that a tool has to carry out. Really invoke the tool, through the tool interface; if you have none for it here, say on which screen you do. Narrated intent, or results described without a real call, will be flagged as a failed turn.]';

/**
 * Starts with a blank line to stand apart from the message it follows and calls "the message
 * above". An empty turn does not show whether a tool call or a text was due, so it allows for
 * both.
 */
export const EMPTY_NUDGE =
  '\n\n[Harness note: your previous attempt ended with an empty turn, with no reply text and no tool calls. Answer the message above now: if it asks for an action, invoke the relevant tool; otherwise reply in text.]';

// What the user reads in place of an answer.

export const REFUSAL_NOTICE =
  "(The model declined to generate a reply here — its safety classifier ended the turn (stop reason: refusal). This reacts to the accumulated conversation context, not your last message, and resending usually repeats the refusal, so I didn't auto-retry. Starting a fresh conversation usually clears it; switching this conversation to a different model from the picker above also works.)";

export const REPEATED_REFUSAL_NOTICE =
  '(The model declined to generate a reply here — its safety classifier ended the turn (stop reason: refusal). This reacts to the accumulated conversation context, not your last message, and resending usually repeats the refusal. Starting a fresh conversation usually clears it; switching this conversation to a different model from the picker above also works.)';

/**
 * Speaks of two empty turns, so it is true only after a retry. Unlike the refusal notices it
 * advises sending again.
 */
export const SILENCE_NOTICE =
  '(The model ended its turn twice without producing a reply — no text and no tool calls. This is usually a transient model-side hiccup rather than anything about your message. Please try sending it again.)';
