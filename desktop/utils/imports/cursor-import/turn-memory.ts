import type { StoredEntry } from '#store/records/memory-entry.js';
import type { NewMemory } from '#store/records/memory-writer.js';
import type { NewTurn, ReadWorkspace } from './cursor-reader.js';

type TurnPlace = Omit<ReadWorkspace, 'threads'> & { workspaceId: string; profileId?: string };

const SHORT_ID_LENGTH = 12;

/** Throws for a turn with an impossible time. */
export function toMemory(turn: NewTurn, place: TurnPlace): NewMemory {
  const { role, text, unixMs, composerId, composerName, bubbleId, model, generationUUID, commandType } = turn;
  const { workspaceId, label, folderPath, profileId } = place;
  const title = composerName ?? `Untitled chat (${workspaceId.slice(0, 8)})`;
  return {
    type: 'cursor_conversation',
    content: text,
    timestamp: unixMs ? new Date(unixMs).toISOString() : undefined,
    tags: [
      'source:cursor',
      'format:cursor-db',
      `workspace:${workspaceId.slice(0, SHORT_ID_LENGTH)}`,
      `workspace-name:${label}`,
      `title:${title}`,
      ...(profileId ? [`profile:${profileId}`] : []),
      ...(composerId
        ? [`composer:${composerId.slice(0, SHORT_ID_LENGTH)}`, `conversation:${composerId}`]
        : []),
      `role:${role}`,
      `speaker:${role}`,
      ...(model ? [`model:${model}`] : []),
      // The store would add it, and then not know the turn again.
      `project:${label}`,
    ],
    data: {
      role,
      workspaceId,
      workspaceLabel: label,
      workspaceFolderPath: folderPath,
      composerId: composerId ?? null,
      composerName: composerName ?? null,
      bubbleId: bubbleId ?? null,
      model: model ?? null,
      generationUUID: generationUUID ?? null,
      commandType: commandType ?? null,
      sourceLabel: composerName ? `Cursor — ${composerName}` : 'Cursor',
    },
    projectId: label,
    conversationId: composerId,
    conversationTitle: title,
  };
}

/**
 * Finds turns that the store has already, also where the tracker does not know them: it stays behind when a profile moves
 * to another computer.
 */
export function createStoredTurns(
  records: readonly StoredEntry[],
): (turn: NewTurn) => StoredEntry | undefined {
  const known = new Map(
    records
      .filter(({ type }) => type === 'cursor_conversation')
      .map((record) => {
        const { content, data } = record;
        return [identify({ text: content, role: data?.role, bubbleId: data?.bubbleId }), record];
      }),
  );
  return (turn) => known.get(identify(turn));
}

/** Whether the editor was still writing the turn when it was stored. */
export function hasGrown({ content }: StoredEntry, { text }: NewTurn): boolean {
  return text !== content && text.startsWith(content);
}

function identify({ text, role, bubbleId }: { text: string; role?: unknown; bubbleId?: unknown }): string {
  return typeof bubbleId === 'string' ? `bubble ${bubbleId}` : `${role} ${text}`;
}
