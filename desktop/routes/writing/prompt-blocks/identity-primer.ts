/*
 * Builds a short prompt section about the user from approved keystones. They are filtered by
 * category and status, ranked by importance, capped, and then grouped under one heading per
 * category. A missing dependency, an empty selection or an error gives null, so callers need to
 * handle only that one case.
 */
import type { DebugLog } from '#base/debug-log.js';
import type { Keystone } from '#shared/memory/keystones.js';
import { cutText } from '#shared/texts/cut-text.js';
import { runAs } from '#store/privacy/audience.js';
import type { KeystoneIndexUtils } from '../../../utils/knowledge/keystones/keystone-index.js';

/**
 * Serves as both the filter and the order of the sections. Entries must be lower case, since
 * `categoryOf` lowers what it compares with them.
 */
const CATEGORIES = ['identity', 'preference', 'objective'];
const MAX_KEYSTONES = 12;
const MAX_CONTENT_LENGTH = 400;
const USUAL_IMPORTANCE = 0.5;

const HEADER =
  'WHO YOU ARE WRITING AS (identity primer — use to match perspective + interests, NOT to write about yourself unless the piece is autobiographical):';

/** Tells a model whose text it writes, from what the user has approved about themselves. Null when there is nothing to tell. */
export async function buildIdentityPrimer(
  keystoneIndexUtils: Pick<KeystoneIndexUtils, 'readIndex'> | undefined,
  getKeystoneBaseDir: (() => string) | undefined,
  debugLog: DebugLog,
): Promise<string | null> {
  try {
    const baseDir = getKeystoneBaseDir?.();
    if (!keystoneIndexUtils || !baseDir) return null;
    // The text is meant for others, and may repeat any of them.
    const { approved = [] } = await runAs('outside', () => keystoneIndexUtils.readIndex(baseDir));
    // The cap applies to all categories together and before grouping: twelve identity keystones of
    // high importance leave no room for a preference. Within a section the order by importance
    // remains.
    const keystones = approved
      .filter((keystone) => CATEGORIES.includes(categoryOf(keystone)) && isCurrent(keystone))
      .sort((a, b) => importanceOf(b) - importanceOf(a))
      .slice(0, MAX_KEYSTONES);
    if (keystones.length === 0) return null;
    return [HEADER, ...CATEGORIES.flatMap((category) => describeCategory(category, keystones))].join('\n');
  } catch (error) {
    // A text can be written without it.
    debugLog('Identity primer failed', error);
    return null;
  }
}

function describeCategory(category: string, keystones: Keystone[]): string[] {
  const lines = keystones
    .filter((keystone) => categoryOf(keystone) === category)
    .map(({ content }) => `- ${cutText(String(content ?? ''), MAX_CONTENT_LENGTH)}`);
  // A category without lines adds nothing, not even its heading. Otherwise the leading "" becomes
  // a blank line, and "identity" is shown as "Identity:".
  return lines.length > 0 ? ['', `${category[0]!.toUpperCase()}${category.slice(1)}:`, ...lines] : [];
}

function categoryOf({ category }: Keystone): string {
  return String(category ?? '').toLowerCase();
}

function isCurrent({ status }: Keystone): boolean {
  // A keystone without a status counts as current.
  return status !== 'retired' && status !== 'superseded';
}

function importanceOf({ importance }: Keystone): number {
  // A missing importance and a 0 both count as 0.5, and so rank ahead of 0.4.
  return importance || USUAL_IMPORTANCE;
}
