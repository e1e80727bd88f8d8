/*
 * Loads one source file and shows it in the reader frame, as turns of a conversation where they
 * can be read from it, or else as raw text. The path made from the ray and the file name serves
 * both as the address and as the cache key. Loading, failure and files without text are shown
 * inside the frame, so that its title and buttons stay in place.
 */
import { useQuery } from '@tanstack/react-query';
import { type ReactNode, useMemo } from 'react';
import { readRefusal } from '#lib/server/api.js';
import { answers } from '#lib/server/use-answer.js';
import { EmptyState, ErrorState, LoadingState } from '#lib/ui/states.js';
import { folderDisplayName } from '#lib/words/source-names.js';
import { nameConversation } from '#shared/memory/conversation-title.js';
import type { SourceFile } from '#shared/memory/memory-sources.js';
import { ConversationFileViewer } from '../files/conversation-file-viewer.js';
import { readConversationTurns } from '../files/conversation-turns.js';
import { contentPathOf, type SourceRay } from '../sources/memory-source.js';
import { ReaderFrame } from './reader-frame.js';

type FileReaderProps = {
  ray: SourceRay;
  file: Pick<SourceFile, 'name' | 'title'>;
  /** Beside the button that closes it. */
  actions?: ReactNode;
  onClose?: () => void;
};

export function FileReader({ ray, file, actions, onClose }: FileReaderProps) {
  const path = contentPathOf(ray, file.name);
  const { data, error, refetch } = useQuery(
    // Files can be large, and are read once.
    { queryKey: [path], queryFn: ({ signal }) => loadText(path, signal), gcTime: 0 },
    answers,
  );
  // Stays null until the file is loaded; parsing is repeated only when the data changes.
  const turns = useMemo(() => (data === undefined ? null : readConversationTurns(data)), [data]);
  // Pictures, PDFs and archives lie among the notes that were imported.
  const isText = !data?.includes('\0');
  // The find bar gets the plain text of the turns, else the raw text, and nothing for a binary
  // file. Turns that join to an empty string still count, since ?? passes over only null and
  // undefined.
  const text = useMemo(
    () => turns?.map(({ plainText }) => plainText).join('\n') ?? (isText ? (data ?? '') : ''),
    [turns, isText, data],
  );
  return (
    <ReaderFrame
      title={nameConversation(file.title ?? file.name) || 'Conversation without a name'}
      facts={`${folderDisplayName(ray.source)} · ${ray.subfolder}`}
      content={text}
      actions={actions}
      onClose={onClose}
    >
      {(findTerm, currentMatch) => {
        // Data is looked at before the error, so a text that is already there stays on show if a
        // later fetch fails.
        if (data === undefined)
          return error ? (
            <ErrorState
              title="This file could not be opened"
              message={error.message}
              onRetry={() => void refetch()}
            />
          ) : (
            <LoadingState />
          );
        // Must come after the check for data, because isText is also true while nothing is loaded.
        if (!isText) return <EmptyState title="This file holds no text to read" />;
        return (
          <ConversationFileViewer source={ray.source} {...{ text: data, turns, findTerm, currentMatch }} />
        );
      }}
    </ReaderFrame>
  );
}

async function loadText(path: string, signal: AbortSignal): Promise<string> {
  // The signal lets the query break off a download that is no longer wanted.
  const response = await fetch(path, { signal });
  // fetch does not reject on an HTTP error status. Without this throw, the body of a refusal would
  // be shown as the file.
  if (!response.ok) throw await readRefusal(response);
  return response.text();
}
