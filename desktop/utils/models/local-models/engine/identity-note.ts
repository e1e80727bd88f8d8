/*
 * Turns what is known of a model's file into a passage for its system prompt. The file name is
 * required; the declared name and architecture are added only where the file gives them.
 */
import type { LocalModelStatus } from '#shared/models/local-models.js';

export type LocalModelIdentity = NonNullable<LocalModelStatus['modelIdentity']>;

/** Ends the system text of a local model, which would otherwise take itself for whichever model it was trained on. */
export function buildLocalModelIdentityNote(identity: LocalModelIdentity | null | undefined): string {
  if (!identity?.filename) return '';
  const { filename, declaredName, architecture } = identity;
  // Missing or empty values are filtered out, so either fact can stand alone.
  const evidence = [
    declaredName && `its embedded metadata names it "${declaredName}"`,
    architecture && `its architecture is "${architecture}"`,
  ].filter(Boolean);
  const clause = evidence.length > 0 ? `, and ${evidence.join(', ')}` : '';
  // The pieces are joined by single spaces; the line breaks that open the first one set the note
  // apart from the system text before it.
  return [
    "\n\nYou are running locally on the user's own hardware, inside Kestrelbay, with no network access of your own.",
    `The model file loaded is "${filename}"${clause}.`,
    'This is the best available evidence of which weights you are. It comes from the file and not from introspection: answer questions about your own identity from it, and say so plainly if you are asked to be certain.',
  ].join(' ');
}
