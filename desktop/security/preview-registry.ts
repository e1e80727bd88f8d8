import { randomBytes } from 'node:crypto';

const DEFAULT_TTL_MS = 120_000;
const DEFAULT_MAX_ENTRIES = 64;
const DEFAULT_MAX_ENTRY_BYTES = 8 * 1024 * 1024;
const DEFAULT_MAX_TOTAL_BYTES = 64 * 1024 * 1024;

const TOKEN_BYTES = 32;
const TOKEN_SHAPE = /^[0-9a-f]{64}$/;

type PreviewDocument = { html: string; assetOrigin: string | null };
type StageResult = { token: string; expiresInMs: number } | { error: 'EMPTY' | 'TOO_LARGE' };

type StagedEntry = PreviewDocument & { bytes: number; expiresAt: number };

/** Documents that wait in memory for the one frame that will show them. */
export function createPreviewRegistry({
  ttlMs = DEFAULT_TTL_MS,
  maxEntries = DEFAULT_MAX_ENTRIES,
  maxEntryBytes = DEFAULT_MAX_ENTRY_BYTES,
  maxTotalBytes = DEFAULT_MAX_TOTAL_BYTES,
  now = Date.now,
} = {}) {
  // In the order of staging, so the first is the oldest.
  const entries = new Map<string, StagedEntry>();
  let totalBytes = 0;

  function stage(html: unknown, { assetOrigin = null }: { assetOrigin?: string | null } = {}): StageResult {
    if (typeof html !== 'string' || html === '') return { error: 'EMPTY' };
    const bytes = Buffer.byteLength(html);
    if (bytes > maxEntryBytes) return { error: 'TOO_LARGE' };

    for (const [token, { expiresAt }] of entries) {
      if (expiresAt <= now()) remove(token);
    }
    for (const token of entries.keys()) {
      if (entries.size < maxEntries && totalBytes + bytes <= maxTotalBytes) break;
      remove(token);
    }
    const token = randomBytes(TOKEN_BYTES).toString('hex');
    entries.set(token, { html, assetOrigin, bytes, expiresAt: now() + ttlMs });
    totalBytes += bytes;
    return { token, expiresInMs: ttlMs };
  }

  /** Gives a document at most once, and does not tell an expired token from an unknown one. */
  function consume(token: unknown): PreviewDocument | null {
    if (typeof token !== 'string' || !TOKEN_SHAPE.test(token)) return null;
    const entry = remove(token);
    if (!entry || entry.expiresAt <= now()) return null;
    return { html: entry.html, assetOrigin: entry.assetOrigin };
  }

  function remove(token: string): StagedEntry | undefined {
    const entry = entries.get(token);
    if (entry) {
      entries.delete(token);
      totalBytes -= entry.bytes;
    }
    return entry;
  }

  return { stage, consume, size: () => entries.size, totalBytes: () => totalBytes };
}
