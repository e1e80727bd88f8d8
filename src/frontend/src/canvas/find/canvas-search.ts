import { createContext, use } from 'react';

/** What the find bar looks for, and the nodes that hold it. */
type CanvasSearch = { term: string; matchedNodeIds: ReadonlySet<string> };

const CanvasSearchContext = createContext<CanvasSearch>({ term: '', matchedNodeIds: new Set() });

export const CanvasSearchProvider = CanvasSearchContext.Provider;

export function useCanvasSearch(): CanvasSearch {
  return use(CanvasSearchContext);
}
