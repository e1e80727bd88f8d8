import { isRecord, type JsonRecord } from '../../../src/shared/records.js';

/** The providers refuse a request that offers a tool with another name. */
export const SAFE_TOOL_NAME = /^[a-zA-Z0-9_-]{1,128}$/;
export const OPENAI_TOOL_NAME = /^[a-zA-Z0-9_-]{1,64}$/;

/** The objects in a list; none when it is no list. */
export function listRecords(value: unknown): JsonRecord[] {
  return Array.isArray(value) ? value.filter(isRecord) : [];
}
