/*
 * Moves the identity out to a JSON file and in from one, and saves the sphere as a 3-D file. Each
 * way first tells that it has begun, without a time, so that line stays until the outcome replaces
 * it. Export and import run inside `attempt`, which is given `tellFailure` for what they throw.
 */
import { downloadQuietly, PLACE_SHOWN_MS } from '#lib/files/download-file.js';
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { getJson, sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { countOf } from '#lib/words/count-of.js';
import type { IdentityExport, IdentityImport } from '#shared/lumora/lumora-identity.js';
import { exportSphereGlb } from './sphere/export-sphere-glb.js';
import type { useStatus } from './use-status.js';

type Transfer = Pick<ReturnType<typeof useStatus>, 'tell' | 'tellFailure'> & {
  sphere: SphereData | null;
  reload: () => Promise<void>;
};

/** The identity as a file, out of the profile and into it. */
export function useTransfer({ sphere, tell, tellFailure, reload }: Transfer) {
  const { attempt } = useAttempts<'export' | 'import'>(tellFailure);

  async function exportBundle(): Promise<void> {
    tell({ text: 'Exporting...' });
    const bundle = await getJson<IdentityExport>('/api/lumora/identity/export');
    const file = new Blob([JSON.stringify(bundle, null, 2)], { type: 'application/json' });
    // The time in milliseconds keeps the names of repeated exports apart.
    const place = downloadQuietly(file, `lumora-identity-${bundle.profileId}-${Date.now()}.json`);
    tell({ text: `Exported! ${place}` }, PLACE_SHOWN_MS);
  }

  async function importBundle(file: File): Promise<void> {
    tell({ text: 'Importing...' });
    // A file that is not JSON throws here, before anything is sent. What the JSON holds is not
    // looked at on this side.
    const bundle: unknown = JSON.parse(await file.text());
    const { imported } = await sendJson<IdentityImport>('POST', '/api/lumora/identity/import', { bundle });
    const { selfNotes, asides, keystones } = imported;
    // Awaited, so that the screen has asked for the new identity before the counts are told.
    await reload();
    // Last: whoever reads it may choose the next file at once.
    const counts = [countOf(selfNotes, 'note'), countOf(asides, 'aside'), countOf(keystones, 'keystone')];
    tell({ text: `Imported: ${counts.join(', ')}` }, 5000);
  }

  async function downloadSphere(): Promise<void> {
    tell({ text: 'Generating .GLB...' });
    const file = await exportSphereGlb(sphere);
    // `exportSphereGlb` answers with null instead of throwing, both without a sphere and after a
    // failure. That is why this way tells of it itself and needs no `attempt`.
    if (!file) return tell({ text: 'GLB export failed', isBad: true }, 3000);
    const place = downloadQuietly(file, `lumora-sphere-${Date.now()}.glb`);
    tell({ text: `Sphere downloaded! ${place}` }, PLACE_SHOWN_MS);
  }

  return {
    exportBundle: () => attempt('Error', exportBundle, 'export'),
    importBundle: (file: File) => attempt('Import error', () => importBundle(file), 'import'),
    downloadSphere,
  };
}
