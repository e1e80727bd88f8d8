import { type GraphNote, NOTED_IN, readNote } from './graph-notes.js';
import { readWantedNodes } from './graph-search.js';
import {
  type AttachedFile,
  NAMED_IN,
  type NamedChat,
  readAttachedFile,
  readNamedChat,
} from './named-nodes.js';

/** What the user has put on a canvas beside what was said there. */
export type OwnNodes = { notes: GraphNote[]; chats: NamedChat[]; files: AttachedFile[] };

const HELD_IN = [...NOTED_IN, ...NAMED_IN].map((name) => JSON.stringify(name));

/** Those in each of the graph files; null for one that cannot be read now. */
export function readOwnNodes(paths: readonly string[]): (OwnNodes | null)[] {
  const mayHold = (json: string) => HELD_IN.some((name) => json.includes(name));
  return paths.map((path) => {
    const nodes = readWantedNodes(path, mayHold);
    return (
      nodes && {
        notes: nodes.flatMap(readNote),
        chats: nodes.flatMap(readNamedChat),
        files: nodes.flatMap(readAttachedFile),
      }
    );
  });
}
