import { parseMaybeJson } from '../values/parse-maybe-json.js';
import { isRecord } from '../values/unknown-values.js';

/** What a tool has answered, in the form that paths, conditions and the nodes of users can look into. */
export function parseToolResult(rawResult: unknown): unknown {
  // As the tools of MCP servers answer.
  const isWrapped = isRecord(rawResult) && Object.keys(rawResult).join() === 'result';
  const result = isWrapped ? rawResult.result : rawResult;
  return typeof result === 'string' && !/^\s*[{[]/.test(result) ? result : parseMaybeJson(result);
}
