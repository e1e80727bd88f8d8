/*
 * Turns stored JSON of uncertain shape into complete pieces and press profiles. A piece keeps all
 * its stored fields over the defaults and then has its lists, draft and title repaired, while a
 * profile is rebuilt from named fields alone, each forced to a string.
 */
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';
import { findHeadline } from '#shared/writing/draft-title.js';
import type { PressProfile, WritingPiece } from '#shared/writing/writing.js';
import { stripAtomicBlockLabels } from '#shared/writing/writing-labels.js';
import { defaultPiece } from '#shared/writing/writing-piece.js';

const LISTS = ['relatedKeywords', 'refinerHistory', 'sitemapPages', 'quotationsList'] as const;

/** Gives a stored piece the fields that came later. */
export function hydratePiece(stored: JsonRecord): WritingPiece {
  const defaults = defaultPiece(stored.writingType);
  // Stored values win, even a null one. The brief is merged by itself, else an older brief would
  // drop the defaults of its newer fields.
  const piece = { ...defaults, ...stored, brief: { ...defaults.brief, ...recordOf(stored.brief) } };
  for (const key of LISTS) {
    if (!Array.isArray(piece[key])) piece[key] = [];
  }
  piece.sources = Array.isArray(piece.sources) ? piece.sources.filter(isRecord) : [];
  piece.quotationsList = piece.quotationsList.filter((row) => typeof row?.text === 'string');
  if (piece.draft?.includes('AB-')) piece.draft = stripAtomicBlockLabels(piece.draft);
  // Comes after the labels are stripped, so that none gets into the title. A title that is already
  // there stays.
  piece.title ||= findHeadline(piece.draft ?? '', piece.writingType)?.title ?? piece.title;
  return piece;
}

/** Nothing but the known fields, each a text. Profiles are also written by people and other programs. */
export function hydratePressProfile(stored: unknown): PressProfile {
  const { id, label, createdAt, updatedAt, boilerplate, organization, mediaContact } = recordOf(stored);
  // Shared by both dates, so a profile without any gets two equal ones.
  const time = new Date().toISOString();
  return {
    id: toText(id),
    label: toText(label).trim(),
    createdAt: toText(createdAt || time),
    updatedAt: toText(updatedAt || createdAt || time),
    boilerplate: toText(boilerplate),
    organization: readTexts(organization, ['name', 'url', 'logoUrl', 'foundingYear', 'location', 'industry']),
    mediaContact: readTexts(mediaContact, ['name', 'email', 'phone', 'role']),
  };
}

/** Years and phone numbers may come as numbers. */
function toText(value: unknown): string {
  // 1998 becomes '1998', but 0, false, null and objects become ''.
  return value && typeof value !== 'object' ? String(value) : '';
}

function readTexts<Key extends string>(value: unknown, keys: Key[]): Record<Key, string> {
  const record = recordOf(value);
  return Object.fromEntries(keys.map((key) => [key, toText(record[key])])) as Record<Key, string>;
}
