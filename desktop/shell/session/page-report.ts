/*
 * Narrows a parsed request body of unknown shape to one of the four reports, rebuilt from its
 * checked fields, or to null, which the report route answers with status 400.
 */
import { isRecord } from '#shared/values/unknown-values.js';
import type { ShellBounds } from '../desktop-shell.js';

/** What the script in a window's page tells the shell. */
export type PageReport =
  | {
      kind: 'state';
      isFocused: boolean;
      isHidden: boolean;
      workArea: ShellBounds;
      browserEngine: { name: string; version: string };
    }
  | { kind: 'menu'; itemId: string }
  | { kind: 'answer'; questionId: number; value: unknown }
  | { kind: 'open'; url: string };

export function readPageReport(body: unknown): PageReport | null {
  if (!isRecord(body)) return null;
  const { kind } = body;
  if (kind === 'menu' && typeof body.itemId === 'string') return { kind, itemId: body.itemId };
  if (kind === 'open' && typeof body.url === 'string') return { kind, url: body.url };
  if (kind === 'answer' && typeof body.questionId === 'number') {
    // `value` goes on unchecked, because an answer may be anything.
    return { kind, questionId: body.questionId, value: body.value };
  }
  // The work area alone decides whether a state report counts. Flags other than `true` become
  // false, and a missing user agent ends as 'Browser' and 'unknown'.
  if (kind === 'state' && isBounds(body.workArea)) {
    const { isFocused, isHidden, workArea, userAgent } = body;
    return {
      kind,
      isFocused: isFocused === true,
      isHidden: isHidden === true,
      workArea,
      browserEngine: readEngine(String(userAgent)),
    };
  }
  return null;
}

function isBounds(value: unknown): value is ShellBounds {
  // `Number.isFinite` converts nothing, so '800' and null fail, while zero and negative numbers
  // pass.
  return isRecord(value) && ['x', 'y', 'width', 'height'].every((side) => Number.isFinite(value[side]));
}

function readEngine(userAgent: string): { name: string; version: string } {
  // 'Version/17.4 Safari/605.1' gives 'Version' and '17.4', and so 'WebKit' below.
  const [, name = 'Browser', version = 'unknown'] =
    /(Chrome|Firefox|Version)\/([\d.]+)/.exec(userAgent) ?? [];
  return { name: { Chrome: 'Chromium', Version: 'WebKit' }[name] ?? name, version };
}
