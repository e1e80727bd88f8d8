/** What `GET /api/custom-nodes/list` answers. */
export type CustomNodeList = { success: true; nodes: CustomNodeDefinition[] };

/** A kind of node that the user has made. Its nodes show the results of the tools that `toolMapping` names. */
export type CustomNodeDefinition = {
  id: string;
  name: string;
  version: string;
  description: string;
  path: string;
  type: 'input' | 'output' | 'both';
  toolMapping: Record<string, unknown>;
};
