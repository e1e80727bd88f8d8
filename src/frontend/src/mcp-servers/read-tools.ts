/*
 * Turns the untyped answer about a server's tools into entries that can be shown without further
 * checks.
 */
import { isRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

export type ListedTool = {
  name: string;
  description: string;
  parameters: { name: string; type: string; description: string; isRequired: boolean }[];
};

export function toolsPath(serverId: string): string {
  // Encoding keeps a slash or question mark in the id from changing the path.
  return `/api/mcp-server-tools/${encodeURIComponent(serverId)}`;
}

/** Servers describe their tools themselves, in whatever shape their authors liked. */
export function readTools(answer: unknown): ListedTool[] {
  const tools = listOf(recordOf(answer).tools).filter(isRecord);
  return tools.map(({ name, description, inputSchema }) => {
    // JSON Schema lists the required names beside the properties, not within them, so each
    // parameter is looked up there.
    const { properties, required } = recordOf(inputSchema);
    return {
      name: textOf(name),
      description: textOf(description),
      parameters: Object.entries(recordOf(properties)).map(([parameter, schema]) => {
        const { type, description } = recordOf(schema);
        // A schema may allow several types: a list of string and null is shown as "string | null".
        return {
          name: parameter,
          type: Array.isArray(type) ? type.map(textOf).join(' | ') : textOf(type),
          description: textOf(description),
          isRequired: listOf(required).includes(parameter),
        };
      }),
    };
  });
}
