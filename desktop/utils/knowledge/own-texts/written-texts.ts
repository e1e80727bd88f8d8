/*
 * Offers news digests and written pieces as shelf files. Both lists are made from ids alone, and
 * the content is loaded when an entry's `read` is called. A digest yields one text for each story,
 * a piece a single one.
 */
import { join } from 'node:path';
import { listIds } from '#base/files/list-ids.js';
import { htmlToMarkdownLite } from '#shared/texts/html-to-markdown-lite.js';
import { findDigestFolder, listDigestFiles, readDigest } from '../../feeds/news/digest-store.js';
import { isSafePieceId, openWritingFiles } from '../../writing/pieces/writing-files.js';
import { joinTexts, type ShelfFile } from './text-shelf.js';

type Places = { memoryPath: string; getProfileDir?(): string };

/**
 * Looks at the first sign that is no blank: " <p>Hi" counts as HTML, "a < b" does not.
 */
const HTML = /^\s*</;

/** Lists the user's articles, and the news that were found for them. */
export function createWrittenTexts({ memoryPath, getProfileDir }: Places) {
  async function listNews(): Promise<ShelfFile[]> {
    const folder = findDigestFolder({ memoryPath });
    return (await listDigestFiles({ memoryPath })).map((date) => ({
      id: date,
      path: join(folder, `${date}.json`),
      async read() {
        const digest = await readDigest({ memoryPath }, date);
        // A digest that is gone gives undefined, so the shelf asks again later. Sources without a
        // summary add nothing to the text.
        return digest?.stories.map(({ id, title, whyItMatters, sources }) => ({
          text: joinTexts(title, whyItMatters, ...sources.map(({ deepRead }) => deepRead?.summary)),
          about: {
            id: `news_${date}_${id}`,
            type: 'news_story',
            timestamp: digest.ranAt,
            data: { title, date },
          },
        }));
      },
    }));
  }

  async function listPieces(profileDir: string): Promise<ShelfFile[]> {
    const { piecesDir, readPiece } = openWritingFiles(profileDir);
    return (await listIds(piecesDir, isSafePieceId)).map((id) => ({
      id,
      path: join(piecesDir, `${id}.json`),
      async read() {
        // A piece that fails to load must not break off the shelf's update for the other files.
        const piece = await readPiece(id).catch(() => null);
        if (!piece) return undefined;
        const { title, draft, updatedAt } = piece;
        const text = joinTexts(title, HTML.test(draft) ? htmlToMarkdownLite(draft) : draft);
        return [{ text, about: { id, type: 'writing_piece', timestamp: updatedAt, data: { title } } }];
      },
    }));
  }

  return async function listWrittenTexts(): Promise<ShelfFile[]> {
    // The profile folder is asked for at each listing, so after a change of profile the shelf
    // drops the pieces that are no longer listed.
    return [...(await listNews()), ...(getProfileDir ? await listPieces(getProfileDir()) : [])];
  };
}
