/** One place where the text of a node holds what was searched for. */
export type GraphMatch = {
  nodeId: string;
  nodeType: string;
  /** The field of the node's data. */
  field: string;
  /** The words around it. */
  snippet: string;
  /** From 1 to 4: what was said counts more than a title, and a short text more than a long one. */
  score: number;
};

export type GraphSearchMatch = GraphMatch & { graphId: string; projectId: string; projectName: string };

export type GraphSearchScope = 'all' | 'category';

/** The best matches first. `totalMatches` counts those too that were cut off, `totalScanned` the flows. */
export type GraphSearchResult = {
  results: GraphSearchMatch[];
  totalScanned: number;
  totalMatches: number;
  scopedTo: GraphSearchScope;
  /** The categories that were searched; none for `all`. */
  targetCategoryIds: string[];
};

/** `GET /api/projects/search-graphs`. For less than two letters it tells of no scope. */
export type GraphSearchAnswer = { query: string } & Pick<
  GraphSearchResult,
  'results' | 'totalScanned' | 'totalMatches'
> &
  Partial<GraphSearchResult>;
