import type { SphereData } from '#lib/scene/solar/sphere-data.js';

/** The solar system as a file that 3-D programs and the phone can show; null when there is none. */
export async function exportSphereGlb(data: SphereData | null): Promise<Blob | null> {
  if (!data) return null;
  try {
    const { writeSphereGlb } = await import('./write-sphere-glb.js');
    return await writeSphereGlb(data);
  } catch (error) {
    console.error('GLB export failed:', error);
    return null;
  }
}
