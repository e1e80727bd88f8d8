/*
 * Lists the stored pieces that belong to one place, reading the manifests of the whole library and
 * reducing each to the fields of a `KeptPiece`.
 */
import type { GlimmerworkArtist, KeptPiece } from '#shared/graph/glimmerwork.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';
import { listManifests } from './piece-library.js';

/** What hangs or has hung in a place. Older pieces know only their project. */
export async function listKeptPieces(
  libraryDir: string,
  { place, projectId }: { place: string; projectId: string },
): Promise<KeptPiece[]> {
  const manifests = await listManifests(libraryDir);
  // A manifest that names a place is matched by it alone: the same project with another place does
  // not count. The order of `listManifests`, newest first, is kept.
  return manifests
    .filter((manifest) =>
      manifest.place ? manifest.place === place : textOf(manifest.projectId) === projectId,
    )
    .map(describe);
}

function describe(manifest: JsonRecord): KeptPiece {
  const { slug, title, statement, model, prompt, needsAttention, created } = manifest;
  const { id, label, provider } = recordOf(model);
  // A manifest without `needsAttention` counts as needing none.
  return {
    slug: textOf(slug),
    title: textOf(title),
    statement: textOf(statement),
    // Only this application writes manifests.
    model: { id: textOf(id), label: textOf(label), provider: provider as GlimmerworkArtist['provider'] },
    seeds: listOf(recordOf(prompt).seeds).map(textOf),
    needsAttention: needsAttention === true,
    created: textOf(created),
  };
}
