import { useEffect, useRef } from 'react';
import { readAsDataUrl } from '#lib/files/read-as-data-url.js';
import { stripDataUrlPrefix } from '#lib/images/raw-file.js';
import type { SphereData } from '#lib/scene/solar/sphere-data.js';
import { sendJson } from '#lib/server/api.js';
import { exportSphereGlb } from './export-sphere-glb.js';

/** Keeps the picture that the phone companion gets from the server like the one that is shown. */
export function useGalaxyCopy(data: SphereData | null): void {
  const latestKey = useRef<string | null>(null);
  useEffect(() => {
    if (!data) return;
    const { seed, particles, keystones, chats, timeline, revisions } = data;
    const key = [seed, particles.length, keystones, chats.length, timeline.length, revisions].join('|');
    if (key === latestKey.current) return;
    // Noted first, so that a failure is not repeated with every reload.
    latestKey.current = key;
    upload(data, () => key !== latestKey.current).catch(() => {
      // The phone keeps the picture that it has.
    });
  }, [data]);
  useEffect(
    () => () => {
      latestKey.current = null;
    },
    [],
  );
}

async function upload(data: SphereData, isStale: () => boolean): Promise<void> {
  const file = await exportSphereGlb(data);
  if (!file || isStale()) return;
  const glbB64 = stripDataUrlPrefix(await readAsDataUrl(file));
  if (!isStale()) await sendJson('POST', '/api/lumora/identity/galaxy-glb', { glbB64 });
}
