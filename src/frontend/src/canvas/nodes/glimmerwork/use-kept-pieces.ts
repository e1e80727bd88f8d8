import { useEffect } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import type { KeptPiece, KeptPieces } from '#shared/graph/glimmerwork.js';
import { useCanvas } from '../../controller/canvas-context.js';
import { type GlimmerworkData, hang, placeOf } from './commission.js';

/**
 * All that was ever made for a node, newest first. A piece that was finished while nobody looked, and before the application
 * ended, takes its place in the node.
 */
export function useKeptPieces(nodeId: string, data: GlimmerworkData, isRunning: boolean): KeptPiece[] {
  const canvas = useCanvas();
  const { projectId = '', status, commissionedAt } = data;
  const query = new URLSearchParams({ place: placeOf(canvas, nodeId), projectId: String(projectId ?? '') });
  const pieces = useAnswer<KeptPieces>(`/api/glimmerwork/pieces?${query}`).data?.pieces ?? [];
  const [newest] = pieces;
  const isMissed =
    !isRunning &&
    status !== 'complete' &&
    Boolean(commissionedAt && newest && newest.created > commissionedAt);
  useEffect(() => {
    if (isMissed && newest) hang(canvas, nodeId, newest);
  }, [canvas, nodeId, isMissed, newest]);
  return pieces;
}
