import { join } from 'node:path';
import {
  AI_SOURCE_LABELS,
  buildProvenancePrefixLine,
  PROVENANCE_LINE_START,
  startOfProvenanceLine,
} from '#shared/chat/provenance-line.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { openUserIdentity } from '../../profile/profile-store/user-identity.js';
import { joinText } from './chat-messages.js';

// Tells what the user wrote from what an AI wrote in the user's place.

export const AI_SOURCES: ReadonlySet<string> = new Set([...Object.keys(AI_SOURCE_LABELS), 'unknown-ai']);

const PREVIEW_LENGTH = 180;

// Each of these takes a source, or a record with a field `source`. A record older than this distinction has none: the
// user wrote it.

export function isUserAuthored(authored: unknown): boolean {
  return !AI_SOURCES.has(readSource(authored));
}

export function isAiAuthored(authored: unknown): boolean {
  return !isUserAuthored(authored);
}

export function isLumoraAuthored(authored: unknown): boolean {
  return readSource(authored) === 'lumora-orchestrator';
}

/** Lumora grows from the user's voice and from her own work, never from what other AIs say. */
export function shouldFeedLumoraIdentity(authored: unknown): boolean {
  return isUserAuthored(authored) || isLumoraAuthored(authored);
}

/** Puts the line that names the author above a message, once. A user's own message stays as it is. */
export function prependProvenancePrefix(content: unknown, source: string, userName?: string | null): unknown {
  if (isUserAuthored(source)) return content;
  const line = buildProvenancePrefixLine(source, userName);
  // Another source's line is no frame: an agent could write one to pass for somebody else.
  const frame = (text: string) =>
    text.startsWith(startOfProvenanceLine(source)) ? text : `${line}\n\n${text}`;
  if (!Array.isArray(content)) return frame(textOf(content));

  const index = content.findIndex((part) => isRecord(part) && part.type === 'text');
  if (index < 0) return [{ type: 'text', text: line }, ...content];
  const text = String(content[index].text ?? '');
  const framed = frame(text);
  return framed === text ? content : content.with(index, { ...content[index], text: framed });
}

/** The author that a message's first line names, if it has such a line. */
export function readProvenanceSource(text: string): string | undefined {
  if (!text.startsWith(PROVENANCE_LINE_START)) return undefined;
  const label = text.slice(PROVENANCE_LINE_START.length);
  if (label.startsWith('Lumora as orchestrator')) return 'lumora-orchestrator';
  return label.startsWith('an external AI agent') ? 'external-mcp' : 'unknown-ai';
}

/**
 * The AI that has written a request's message in the user's place, which approves nothing in their name; undefined for the
 * user. What memory is not to keep, such as the answers of others at a round table, the user has not said either.
 */
export function findMessageAuthor(
  { body, kestrelbayActor }: { body?: unknown; kestrelbayActor?: string },
  message: unknown,
): string | undefined {
  const named = kestrelbayActor ?? readProvenanceSource(joinText(message));
  return named ?? (recordOf(body).noMemoryCapture ? 'unknown-ai' : undefined);
}

/** True for what reaches the server through the bridge for outside agents. */
export function isExternalAgentRequest(req: { get(header: string): string | undefined }): boolean {
  return req.get('x-kestrelbay-actor')?.trim().toLowerCase() === 'external-ai';
}

/** The name that the user gave, looked for in the profile's `profile` folder or in the profile itself. */
export async function getUserDisplayName(folder: unknown): Promise<string | undefined> {
  if (typeof folder !== 'string' || folder === '') return undefined;
  for (const profileDir of [folder, join(folder, 'profile')]) {
    const identity = await openUserIdentity(profileDir)
      .read()
      .catch(() => null);
    if (identity?.name.trim()) return identity.name.trim();
  }
  return undefined;
}

type SkippedContent = {
  system?: string;
  reason?: string;
  source?: string;
  contentPreview?: unknown;
  originId?: string;
};

/** How every part of the system that shapes an identity logs what it skipped for its author. */
export function buildSkipLogEntry(skipped: SkippedContent) {
  const {
    system = 'unknown',
    reason = 'ai-authored',
    source = 'unknown',
    contentPreview,
    originId,
  } = skipped;
  return {
    at: new Date().toISOString(),
    system,
    reason,
    source,
    ...(typeof contentPreview === 'string' && { contentPreview: cutText(contentPreview, PREVIEW_LENGTH) }),
    ...(originId !== undefined && { originId }),
  };
}

function readSource(authored: unknown): string {
  const source = isRecord(authored) ? authored.source : authored;
  return textOf(source);
}
