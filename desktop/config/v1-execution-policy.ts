import { ownValue } from '#shared/values/unknown-values.js';

/** Names that no tool may carry, whatever offers it, in any letter case. They stay reserved without such a tool. */
const V1_RESERVED_DISABLED_TOOL_NAMES: readonly string[] = Object.freeze([
  'run_command',
  'capture_preview',
  'check-package-vulnerabilities',
  'web-fetch-raw',
  'web_fetch_raw',
]);

/** What may run at all. Each of these has a gate of its own besides, such as the user's consent. */
const V1_CAPABILITY_STATE: Readonly<Record<string, boolean>> = Object.freeze({
  thirdPartyMcp: true,
  scheduledCode: true,
  visionSidecar: true,
});

type DisabledExecutionResult = { code: 'V1_EXECUTION_DISABLED'; disabled: true };

/** Anything but a list counts as no tools: tool lists also come from outside servers. */
export function filterV1Tools<T>(tools: readonly T[] | null | undefined): T[] {
  return Array.isArray(tools) ? tools.filter((tool) => !isReserved(tool?.name)) : [];
}

export function filterV1ToolNames(names: unknown): string[] {
  return Array.isArray(names) ? names.filter((name) => !isReserved(name)) : [];
}

export function isV1CapabilityEnabled(name: string): boolean {
  return ownValue(V1_CAPABILITY_STATE, name) === true;
}

/** What a refusing site returns. The capability is for the reader of that site; the answer does not name it. */
export function disabledExecutionResult(_capability: string): DisabledExecutionResult {
  return { code: 'V1_EXECUTION_DISABLED', disabled: true };
}

function isReserved(name: unknown): boolean {
  return typeof name === 'string' && V1_RESERVED_DISABLED_TOOL_NAMES.includes(name.toLowerCase());
}
