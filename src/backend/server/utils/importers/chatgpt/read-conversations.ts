import type { SourceFile } from '#base/archives/file-source.js';
import { type JsonItem, readJsonItems } from '#base/files/read-json-items.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { createTitleSlug } from '../title-slug.js';

/** Reads every file once. One that cannot be read is told to `onFailure`, and the others still count. */
export async function surveyConversations(
  files: readonly SourceFile[],
  onFailure: (file: SourceFile, error: unknown) => void,
) {
  const filesWithList = new Set<SourceFile>();
  const oldestTimes = new Map<string, number>();
  let total = 0;

  for (const file of files) {
    let members = 0;
    let listed = 0;
    try {
      for await (const item of readItems(file)) {
        if (isListed(item)) listed += 1;
        else members += 1;
        noteTitle(recordOf(item.value));
      }
    } catch (error) {
      onFailure(file, error);
    }
    if (listed > 0) filesWithList.add(file);
    total += listed || members;
  }

  function noteTitle(conversation: JsonRecord) {
    const slug = createTitleSlug(textOf(conversation.title));
    const time = Number(conversation.create_time);
    if (!idOf(conversation) && time < (oldestTimes.get(slug) ?? Infinity)) oldestTimes.set(slug, time);
  }

  /** The conversations of a file: those of its list, which may be the `items` of an object, else the object's values. */
  async function* read(file: SourceFile): AsyncGenerator<unknown> {
    for await (const item of readItems(file)) {
      if (isListed(item) || !filesWithList.has(file)) yield item.value;
    }
  }

  /** Exports of 2023 have no ids, only titles. Of several with the same title, the oldest has it to itself. */
  function findId(conversation: JsonRecord): string | undefined {
    const slug = createTitleSlug(textOf(conversation.title));
    const time = Number(conversation.create_time);
    const isOldest = !(time > oldestTimes.get(slug)!);
    return idOf(conversation) || (slug && (isOldest ? slug : `${slug}_${time}`)) || undefined;
  }

  return { total, read, findId };
}

function readItems(file: SourceFile): AsyncGenerator<JsonItem> {
  return (async function* () {
    yield* readJsonItems(await file.open(), { listKeys: ['items'] });
  })();
}

function isListed({ key }: JsonItem): boolean {
  return key === undefined;
}

function idOf({ conversation_id, id }: JsonRecord): string {
  return String(conversation_id || id || '');
}
