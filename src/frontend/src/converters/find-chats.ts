import { useMemo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { FoundChats } from '#shared/imports/converter.js';
import { createTextFilter } from '#shared/texts/fold-text.js';
import type { ImportedChat } from './conversions.js';

/** Finds chats by their titles at once, and a moment later also by what was said in them. */
export function useChatSearch(text: string): {
  isFound: (chat: ImportedChat) => boolean;
  /** Where one reads of it in this chat, which its title says already where there are none. */
  listMessages: (chat: ImportedChat) => readonly string[];
  isSearching: boolean;
} {
  const wanted = text.trim().toLowerCase();
  const settled = useSettled(wanted);
  const { data, error } = useAnswer<FoundChats>(
    settled ? `/api/converter/search?${new URLSearchParams({ q: settled })}` : null,
  );
  const isInTitle = useMemo(() => createTextFilter(wanted), [wanted]);
  const isFound = useMemo(() => {
    const files = new Set(data?.files);
    return ({ source, title, filename }: ImportedChat) =>
      isInTitle(title) || files.has(`${source}/${filename}`);
  }, [data, isInTitle]);
  const listMessages = ({ title }: ImportedChat) => (isInTitle(title) ? [] : (data?.messageIds ?? []));
  return { isFound, listMessages, isSearching: wanted !== '' && !error && (wanted !== settled || !data) };
}
