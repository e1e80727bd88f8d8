import type { CanvasNode, ContextTracks, NodeData } from '#shared/graph/graph-records.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { filterContextByTracks } from './context-tracks.js';

type GateRun = {
  output: unknown;
  report: string;
  /** For the gate itself. */
  fields: NodeData;
};

/** Lets a value pass a gate, whole, in part or not at all. */
export function runGate({ data }: CanvasNode, input: unknown): GateRun {
  const { enabled, gateType, throughputCount } = data;
  const tracks = isRecord(data.tracks) ? (data.tracks as ContextTracks) : undefined;
  const passesAll = gateType === 'full' || !tracks;
  const status = !enabled ? 'blocking' : passesAll ? 'passing' : 'filtering';
  const fields: NodeData = { status, lastActivity: new Date().toISOString() };
  if (input) fields.throughputCount = (Number(throughputCount) || 0) + 1;

  if (!enabled) return { output: null, report: 'BLOCKED - Gate closed', fields };
  if (passesAll) return { output: input, report: 'OPEN - Full context flowing', fields };
  const openCount = Object.values(tracks).filter(Boolean).length;
  const report = `FILTERING - ${openCount}/4 tracks allowed`;
  return { output: filterContextByTracks(input, { tracks }), report, fields };
}
