import type { IdentityExport, IdentityImport } from '../../../../shared/lumora-identity.js';
import { errorMessage } from '../../../../shared/unknown-values.js';
import { getJson, sendJson } from '../../lib/api.js';
import { downloadFile } from '../../lib/download-file.js';
import type { SphereData } from '../../lib/scene/solar/sphere-data.js';
import { exportSphereGlb } from './sphere/export-sphere-glb.js';
import type { useStatus } from './use-status.js';

type Transfer = {
  sphere: SphereData | null;
  tell: ReturnType<typeof useStatus>['tell'];
  reload: () => Promise<void>;
};

/** The identity as a file, out of the profile and into it. */
export function useTransfer({ sphere, tell, reload }: Transfer) {
  async function exportBundle(): Promise<void> {
    tell({ text: 'Exporting...' });
    try {
      const bundle = await getJson<IdentityExport>('/api/lumora/identity/export');
      const file = new Blob([JSON.stringify(bundle, null, 2)], { type: 'application/json' });
      downloadFile(file, `lumora-identity-${bundle.profileId}-${Date.now()}.json`);
      tell({ text: 'Exported!' }, 3000);
    } catch (error) {
      tell({ text: `Error: ${errorMessage(error)}`, isBad: true }, 5000);
    }
  }

  async function importBundle(file: File): Promise<void> {
    tell({ text: 'Importing...' });
    try {
      const bundle: unknown = JSON.parse(await file.text());
      const { imported } = await sendJson<IdentityImport>('POST', '/api/lumora/identity/import', { bundle });
      const { selfNotes, asides, keystones } = imported;
      tell({ text: `Imported: ${selfNotes} notes, ${asides} asides, ${keystones} keystones` }, 5000);
      await reload();
    } catch (error) {
      tell({ text: `Import error: ${errorMessage(error)}`, isBad: true }, 5000);
    }
  }

  async function downloadSphere(): Promise<void> {
    tell({ text: 'Generating .GLB...' });
    const file = await exportSphereGlb(sphere);
    if (file) downloadFile(file, `lumora-sphere-${Date.now()}.glb`);
    tell(file ? { text: 'Sphere downloaded!' } : { text: 'GLB export failed', isBad: true }, 3000);
  }

  return { exportBundle, importBundle, downloadSphere };
}
