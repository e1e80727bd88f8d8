import { useEffect } from 'react';
import { useCanvas } from '../../../controller/canvas-context.js';
import { type Availability, dropKeyless } from './participants.js';
import { readRoundtableConfig, type StoredConfig } from './roundtable-config.js';

/** The configuration that a node holds. What older versions and others have left there is put in order first. */
export function useRoundtableConfig(
  nodeId: string,
  stored: unknown,
  availability: Availability,
): [StoredConfig, (changes: Partial<StoredConfig>) => void] {
  const canvas = useCanvas();
  const config = dropKeyless(readRoundtableConfig(stored), availability);
  const isStored = JSON.stringify(config) === JSON.stringify(stored);
  useEffect(() => {
    if (!isStored) canvas.updateNodeData(nodeId, { roundtableConfig: config });
  });
  return [
    config,
    (changes) => canvas.updateNodeData(nodeId, { roundtableConfig: { ...config, ...changes } }),
  ];
}
