/*
 * Offers the import of an export that lies unpacked in a folder. The path from the field goes
 * either straight to the import or, for services with a path for analysis, first to the server,
 * whose answer is shown as one sentence. Looking inside changes nothing about the import, which
 * can be started without it.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Notice } from '#lib/ui/notice.js';
import { countOf } from '#lib/words/count-of.js';
import { formatDay } from '#lib/words/format-times.js';
import type { OpenAiExportAnalysis } from '#shared/imports/chat-imports.js';
import type { ChatService } from './chat-services.js';
import { FolderField } from './folder-field.js';
import { importChatFolder } from './start-chat-import.js';

/** An export that was unpacked already. Where the server can, it tells what is in it before anything is taken. */
export function ExportFolder({ service, isRunning }: { service: ChatService; isRunning: boolean }) {
  const { name, folder } = service;
  const [failure, setFailure] = useState<string | null>(null);
  const [found, setFound] = useState<OpenAiExportAnalysis | null>(null);
  const { attempt, isRunning: isLooking } = useAttempts(setFailure);
  // Stands below the hooks, because React needs them called in the same order on every render.
  if (!folder) return null;

  const lookInto = (path: string, directoryPath: string) => {
    // Otherwise the finding for the folder before would stay in sight while the next is looked
    // into, and seem to describe it.
    setFound(null);
    void attempt('The folder could not be looked into', async () =>
      setFound(await sendJson<OpenAiExportAnalysis>('POST', path, { directoryPath })),
    );
  };
  return (
    <div className="flex flex-col gap-3">
      <FolderField
        label={`Folder of the ${name} export`}
        hint={folder.hint}
        actionLabel="Import folder"
        disabled={isRunning}
        onChoose={(path) => importChatFolder(service, path)}
        lookInto={
          folder.analysisPath
            ? { isBusy: isLooking(), onChoose: (path) => lookInto(folder.analysisPath!, path) }
            : undefined
        }
      />
      {failure && <Notice tone="bad">{failure}</Notice>}
      {found && <Notice tone="info">{describeExport(found)}</Notice>}
    </div>
  );
}

function describeExport({ totalConversations, totalMessages, dateRange }: OpenAiExportAnalysis): string {
  const [first, last] = [dateRange.min, dateRange.max].map((day) => day && formatDay(day));
  // The formatted days are compared, not the moments: conversations of one morning and the same
  // evening give “on”, not “from … to”. If either day is missing, the sentence ends after the
  // messages.
  const days = first === last ? `on ${first}` : `from ${first} to ${last}`;
  return `${countOf(totalConversations, 'conversation')} with ${countOf(totalMessages, 'message')}${first && last ? `, begun ${days}` : ''}.`;
}
