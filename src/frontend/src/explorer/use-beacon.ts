import { useEffect, useState } from 'react';
import type { MemoryRecord } from '#shared/memory/memory-search.js';
import { matchRecordToFile } from './files/match-record-to-file.js';
import type { BeaconPlace } from './scene/explorer-scene.js';
import { loadFiles } from './sources/load-files.js';
import { locateRecord } from './sources/locate-record.js';
import { type ExplorerSource, rayIdOf } from './sources/memory-source.js';

type BeaconOptions = {
  record: MemoryRecord | null;
  sources: readonly ExplorerSource[];
  /** The source has to be open for its folders to show. */
  onLocated: (source: string) => void;
};

/** Where in the scene the file lies that a memory comes from. */
export function useBeacon({ record, sources, onLocated }: BeaconOptions): BeaconPlace | null {
  const [place, setPlace] = useState<BeaconPlace | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a memory is looked for once
  useEffect(() => {
    setPlace(null);
    const ray = record && locateRecord(record, sources);
    if (!ray) return;
    onLocated(ray.source);
    const search = new AbortController();
    const mark = async () => {
      const files = await loadFiles(ray);
      const fileIndex = await matchRecordToFile(files, record, ray, search.signal);
      if (!search.signal.aborted) setPlace({ rayId: rayIdOf(ray), fileIndex, date: record.timestamp });
    };
    // The memory itself is shown in any case.
    mark().catch(() => {});
    return () => search.abort();
  }, [record]);
  return place;
}
