import { useMemo } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useSettled } from '#lib/work/use-settled.js';
import type { MemorySearchAnswer } from '#shared/memory/memory-search.js';
import { tagValue } from '../explorer/records/memory-record.js';
import type { ImportedChat } from './conversions.js';

const SHORTEST = 3;
const LOOKED_THROUGH = 300;

/** Finds chats by their titles at once, and a moment later also by what was said in them. */
export function useChatSearch(text: string): (chat: ImportedChat) => boolean {
  const wanted = text.trim().toLowerCase();
  const settled = useSettled(wanted);
  const parameters = { q: settled, max: String(LOOKED_THROUGH), meta: '1', mode: 'substring' };
  const { data } = useAnswer<MemorySearchAnswer>(
    settled.length < SHORTEST ? null : `/api/memory-search?${new URLSearchParams(parameters)}`,
  );
  return useMemo(() => {
    // Files of the memory are called like the talk that they hold, or by its id.
    const names = new Set(
      data?.results.flatMap(({ tags = [] }) =>
        [tagValue(tags, 'title:'), tagValue(tags, 'conversation:')].map((name) => name && toKey(name)),
      ),
    );
    return ({ title, filename }) =>
      title.toLowerCase().includes(wanted) || names.has(toKey(filename.replace(/\.jsonl$/, '')));
  }, [data, wanted]);
}

function toKey(name: string): string {
  return name.toLowerCase().replace(/[^\p{L}\p{N}]+/gu, '_');
}
