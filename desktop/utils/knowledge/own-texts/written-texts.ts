import { randomUUID } from 'node:crypto';
import { basename, join } from 'node:path';
import { listIds } from '#base/files/list-ids.js';
import { mapInGroups } from '#base/files/map-in-groups.js';
import { htmlToMarkdownLite } from '#shared/texts/html-to-markdown-lite.js';
import { findDigestFolder, listDigestFiles, readDigest } from '../../feeds/news/digest-store.js';
import { createKnownFiles } from '../../system/file-surveys/known-files.js';
import { isSafePieceId, openPieceFile, openWritingFiles } from '../../writing/pieces/writing-files.js';
import { joinTexts, type ShelfFile } from './text-shelf.js';

type Places = { memoryPath: string; getProfileDir?(): string };

const GROUP_SIZE = 10;
const HTML = /^\s*</;

/** Lists the user's articles, and the news that were found for them. */
export function createWrittenTexts({ memoryPath, getProfileDir }: Places) {
  const readPieces = createKnownFiles((paths) => mapInGroups(paths, GROUP_SIZE, readPiece));
  const readNews = createKnownFiles((paths) => mapInGroups(paths, GROUP_SIZE, readDay));

  async function readDay(path: string): Promise<ShelfFile | null> {
    const digest = await readDigest({ memoryPath }, basename(path, '.json'));
    if (!digest) return null;
    const { date, ranAt, stories } = digest;
    const texts = stories.map(({ id, title, whyItMatters, sources }) => ({
      text: joinTexts(title, whyItMatters, ...sources.map(({ deepRead }) => deepRead?.summary)),
      about: { id: `news_${date}_${id}`, type: 'news_story', timestamp: ranAt, data: { title, date } },
    }));
    return { key: randomUUID(), texts };
  }

  return async function* listWrittenTexts(): AsyncGenerator<ShelfFile> {
    const folder = findDigestFolder({ memoryPath });
    const days = await listDigestFiles({ memoryPath });
    const news = await readNews(days.map((date) => join(folder, `${date}.json`)));
    yield* news.flatMap((day) => day ?? []);
    if (!getProfileDir) return;
    const { piecesDir } = openWritingFiles(getProfileDir());
    const ids = await listIds(piecesDir, isSafePieceId);
    const pieces = await readPieces(ids.map((id) => join(piecesDir, `${id}.json`)));
    yield* pieces.flatMap((piece) => piece ?? []);
  };
}

async function readPiece(path: string): Promise<ShelfFile | null> {
  const piece = await openPieceFile(path)
    .read()
    .catch(() => null);
  if (!piece) return null;
  const { id, title, draft, updatedAt } = piece;
  const text = joinTexts(title, HTML.test(draft) ? htmlToMarkdownLite(draft) : draft);
  const about = { id, type: 'writing_piece', timestamp: updatedAt, data: { title } };
  return { key: randomUUID(), texts: [{ text, about }] };
}
