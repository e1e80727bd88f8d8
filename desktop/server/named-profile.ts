import type { RequestHandler } from 'express';
import { getActiveDataRoot, getDataFolders } from '#base/paths/data-root.js';
import { PROFILE_HEADER } from '#shared/application/profile-header.js';
import { decodeAddress } from '#shared/texts/decode-address.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { isOutside } from '#store/privacy/audience.js';
import type { Partnership } from '../settings/settings-values.js';
import { Refusal } from '../utils/system/http/refusal.js';
import { getPartnerProfileId } from '../utils/system/profiles/partnerships.js';
import { readProfile, readProfileId } from '../utils/system/profiles/profile-metadata.js';
import { createProfileRegistry } from '../utils/system/profiles/profile-registry.js';
import type { RouteContext } from './route-context.js';

/** What an AI partner shares with the programs of its person, by the first word of the address. */
const SHARED_BY_PARTNERS: Record<string, keyof Partnership['shared']> = {
  notebook: 'notebook',
  journal: 'notebook',
  'external-journal': 'notebook',
  decisions: 'decisions',
};
/** Programs write there in the name of the partner, whatever it shares. */
const JOURNAL_ENTRY = /^\/api\/(?:external-)?journal\/append$/;

type ProfileCheckContext = Pick<RouteContext, 'activeProfileId' | 'settingsManager' | 'KESTRELBAY_ROOT'>;

/**
 * Refuses what is meant for a profile that is closed. Tabs and bridges live on when another person opens theirs, and name
 * the one that they began with. By the parameter `profileId`, only the user's own windows reach another.
 */
export function createProfileCheck(context: ProfileCheckContext): RequestHandler {
  const { activeProfileId, settingsManager, KESTRELBAY_ROOT } = context;
  const openDir = getActiveDataRoot(KESTRELBAY_ROOT);
  const openIds = new Set([activeProfileId, readProfileId(openDir)]);
  const { name } = readProfile(openDir, activeProfileId);
  const registry = createProfileRegistry({ profilesRoot: getDataFolders(KESTRELBAY_ROOT).PROFILES_ROOT });
  // Some name it as its user does. Another profile may have that for its id.
  if (!registry.resolveSelection(name).ok) openIds.add(name);

  function isPartner(profileId: string, path: string): boolean {
    const [, area = ''] = /^\/api\/([\w-]+)/.exec(path) ?? [];
    const data = SHARED_BY_PARTNERS[area];
    if (!data) return false;
    const asked = JOURNAL_ENTRY.test(path) ? undefined : data;
    return getPartnerProfileId(settingsManager, activeProfileId, asked) === profileId;
  }

  return ({ headers, query, body, path }, _res, next) => {
    const owner = decodeAddress(textOf(headers[PROFILE_HEADER]));
    if (owner && !openIds.has(owner)) {
      const way = isOutside() ? 'start a new session for' : 'begin anew in';
      throw new Refusal(
        409,
        `This belongs to the profile "${owner}", which is closed. Open that one again, or ${way} the one that is open.`,
      );
    }
    const named = [query.profileId, recordOf(body).profileId].map((id) => textOf(id).trim());
    if (isOutside() && named.some((id) => id && !openIds.has(id) && !isPartner(id, path))) {
      throw new Refusal(403, "Another profile's things are shown in its own windows only");
    }
    next();
  };
}
