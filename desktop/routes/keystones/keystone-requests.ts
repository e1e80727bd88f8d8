/*
 * Reads the values that the keystone routes share out of a request body, and names the part of the
 * route context they use. The body is never taken on trust as to its shape.
 */
import type { Request } from 'express';
import { isBlank } from '#shared/texts/is-blank.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import type { KeystoneSelector } from '../../utils/knowledge/keystones/select-keystones.js';
import { Refusal } from '../../utils/system/http/refusal.js';

export type KeystoneRoutesContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'memoryManager'
  | 'keystoneIndexUtils'
  | 'getKeystoneBaseDir'
  | 'proposeKeystone'
  | 'recordChange'
>;

/** A text of the body, which may not be missing or blank. */
export function requireText(req: Request, name: string, message = `${name} required`): string {
  const text = textOf(recordOf(req.body)[name]);
  if (isBlank(text)) throw new Refusal(400, message);
  // Returned as it came, so callers that store it trim it themselves.
  return text;
}

/**
 * An id or hash that is missing is left for the callee to judge; a missing scope means global, and
 * a missing project is null.
 */
export function readSelector(req: Request): KeystoneSelector {
  const { id, hash, scope, projectId } = recordOf(req.body);
  return {
    id: textOf(id),
    hash: textOf(hash),
    scope: textOf(scope) || 'global',
    projectId: textOf(projectId) || null,
  };
}
