import { readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { toFileVersion } from '#base/files/file-version.js';
import { findStats } from '#base/files/find-stats.js';
import { isMissing } from '#base/files/json-file.js';
import { listIds } from '#base/files/list-ids.js';
import { compareTexts } from '#base/text/compare-texts.js';
import { countWords } from '#shared/texts/count-words.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { measureShared, readSentences } from '#shared/texts/shared-sentences.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { findHeadline } from '#shared/writing/draft-title.js';
import type { PieceSummary } from '#shared/writing/writing-requests.js';
import { parseRecord } from '#store/records/parse-record.js';
import { openPieceVersions } from './piece-versions.js';
import { openTypedText, withTyped } from './typed-text.js';
import { isSafePieceId, openPieceFile } from './writing-files.js';

/** Fills a few lines of a list. */
const BEGINNING_LENGTH = 400;

/** A damaged file has no summary, and costs no other piece its place in the list. */
type KnownFile = { version: string; summary: PieceSummary | null };

/**
 * Lists pieces without holding them. The list is asked for after each save, and pieces may be books, so only files that
 * have changed are read again.
 */
export function createPieceSummaries() {
  let known = new Map<string, KnownFile>();

  /** The newest first: the list keeps still while one of the pieces is being written. */
  async function listPieces(piecesDir: string): Promise<PieceSummary[]> {
    const files = new Map<string, KnownFile>();
    for (const id of await listIds(piecesDir, isSafePieceId)) {
      const folder = join(piecesDir, id);
      const file = await readKnown(folder, id);
      if (file) files.set(folder, file);
    }
    known = files;
    return [...files.values()]
      .flatMap(({ summary }) => summary ?? [])
      .sort((a, b) => compareTexts(b.createdAt, a.createdAt));
  }

  async function readKnown(folder: string, id: string): Promise<KnownFile | undefined> {
    try {
      const path = `${folder}.json`;
      const typed = openTypedText(folder);
      const version = toFileVersion(await stat(path)) + toFileVersion(findStats(typed.path));
      const file = known.get(folder);
      if (file?.version === version) return file;
      const lines = await typed.read();
      const piece = parseRecord(await readFile(path, 'utf8')) ?? (await openPieceFile(path).read());
      // Some copies by sync services bear names that could be ids.
      const isCopy = Boolean(piece?.id) && piece!.id !== id;
      if (!piece || isCopy) return { version, summary: null };
      const count = countRefinings(piece) + (await openPieceVersions(folder).countRefinings());
      return { version, summary: { ...describe(withTyped(piece, lines)), refinerPassCount: count, id } };
    } catch (error) {
      // Deleted since the folder was listed.
      if (isMissing(error)) return undefined;
      throw error;
    }
  }

  return { listPieces };
}

/** Of a piece that no present version of the application has written yet. */
function countRefinings({ refinerHistory }: JsonRecord): number {
  return listOf(refinerHistory).filter((entry) => !recordOf(entry).isCheckpoint).length;
}

function describe(piece: JsonRecord): Omit<PieceSummary, 'id' | 'refinerPassCount'> {
  const { title, createdAt, updatedAt, publishedNotebookPageId } = piece;
  const writingType = piece.writingType === 'press_release' ? 'press_release' : 'blog';
  const draft = textOf(piece.draft);
  const headline = findHeadline(draft, writingType);
  // A letter may have its only title further down.
  const above = draft.slice(0, headline?.start).replace(/(?:#|<h1\b[^<>]*>)\s*$/i, '');
  const text = (headline && draft.slice(headline.end).trim()) || above;
  return {
    writingType,
    title: textOf(title) || headline?.title || '',
    createdAt: textOf(createdAt),
    updatedAt: textOf(updatedAt),
    wordCount: countWords(draft),
    sourceCount: listOf(piece.sources).length,
    publishedNotebookPageId: textOf(publishedNotebookPageId) || null,
    beginning: shortenText(
      (text.trim() || textOf(recordOf(piece.brief).angleNotes)).trim(),
      BEGINNING_LENGTH,
    ),
    isFinal: hasFinalText(draft, piece.finalizeOutput),
  };
}

/** What finalising has written counts once the user has taken it into the text. */
function hasFinalText(draft: string, output: unknown): boolean {
  if (!isRecord(output)) return false;
  const before = readSentences(textOf(output.inputDraft));
  const added = [...readSentences(textOf(output.finalDraft))].filter((sentence) => !before.has(sentence));
  return measureShared(new Set(added), readSentences(draft)) >= 0.5;
}
