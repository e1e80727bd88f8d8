import { toScriptLiteral } from '../../preview/preview-document.js';

/** The properties of a node's visual as a literal that a script can parse back. Only data goes over. */
export function serializeSandboxProps(props: object): string {
  const seen = new WeakSet<object>();
  const json = JSON.stringify(props, (_key, value: unknown) => {
    if (typeof value === 'bigint') return String(value);
    if (typeof value === 'function' || typeof value === 'symbol' || value === undefined) return null;
    if (typeof value !== 'object' || value === null) return value;
    if (seen.has(value)) return '[circular]';
    seen.add(value);
    return value;
  });
  return toScriptLiteral(json);
}
