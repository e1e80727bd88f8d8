/*
 * Builds the record stored beside a piece from the commission's wishes, the parsed reply and what
 * `detectStack` finds in the page. The stored type is inferred from the returned object, so a
 * field changed there changes the type for `savePiece` too.
 */
import type { GlimmerworkArtist } from '#shared/graph/glimmerwork.js';
import type { CommissionWishes } from './commission-prompt.js';
import { detectStack } from './detect-stack.js';
import { findCraftCard } from './hands.js';
import type { ParsedReply } from './read-reply.js';

/**
 * What is stored beside a piece. Others read it too, wherever a piece is shared: fields are added, never changed. Older
 * pieces lack `detected`, `craft`, `mode`, `place` and `needsAttention`.
 */
export type PieceManifest = ReturnType<typeof buildManifest>;

type ManifestParts = {
  slug: string;
  parsed: ParsedReply;
  wishes: Pick<CommissionWishes, 'category' | 'custom' | 'guidance' | 'mode' | 'seeds' | 'numericSeed'>;
  model: GlimmerworkArtist;
  projectId: string | null;
  place: string | null;
  needsAttention: boolean;
  generatorVersion: string;
};

export function buildManifest(parts: ManifestParts) {
  const { slug, parsed, wishes, model, projectId, place, needsAttention, generatorVersion } = parts;
  const { category, custom, guidance, mode, seeds, numericSeed } = wishes;
  const { stack, libs } = detectStack(parsed.html);
  // The slug is only the one asked for; `savePiece` writes the one it really gives. Guidance of
  // mere spaces becomes null. `craft` is the first seed that names a technique or stack: a palette
  // before it is passed over.
  return {
    schema: 'gw-piece@1',
    slug,
    title: parsed.title ?? 'Untitled',
    statement: parsed.statement,
    category,
    custom,
    model,
    prompt: {
      guidance: guidance.trim() || null,
      seeds,
      numericSeed,
      craft: seeds.find(findCraftCard) ?? null,
      mode,
    },
    created: new Date().toISOString(),
    generator: `kestrelbay@${generatorVersion}`,
    license: 'MIT',
    author: { kind: 'ai', handle: null },
    version: 1,
    projectId,
    place,
    needsAttention,
    libs,
    detected: stack,
  };
}
