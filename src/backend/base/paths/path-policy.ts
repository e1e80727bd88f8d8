/**
 * The one place that decides whether a name may become a file name and whether a path from outside stays inside its
 * folder. Nothing here throws on bad input: a refusal is `{ ok: false, error: { code, message } }`.
 */
export {
  type PathProof,
  type PathResult,
  resolveChildWithoutLinks,
  resolveWithinRoot,
  revalidateWithinRoot,
} from './containment.js';
export {
  generateSafePathId,
  isReservedDeviceName,
  isSingleSegment,
  type NameResult,
  type PathFailure,
  pathFailure,
  SAFE_ID_ALPHABET,
  SAFE_ID_LENGTH,
  validateLegacyPathId,
  validatePathId,
  validatePathSegment,
} from './path-names.js';
export { resolveProjectWorkspaceWithProof } from './project-workspace.js';
