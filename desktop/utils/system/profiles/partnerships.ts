import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { validatePathId } from '#base/paths/path-policy.js';
import type { Settings } from '../../../settings/settings.js';
import type { Partnership, SettingsValues } from '../../../settings/settings-values.js';

type SettingsReader = Pick<Settings, 'getSettings'>;
type SettingsStore = Pick<Settings, 'changeSettings'>;

export function getPartnerships(settings: SettingsReader | null | undefined): Partnership[] {
  return partnershipsOf(readSettings(settings));
}

/**
 * The first partnership that names the profile, on either side, decides. Whoever reads data of the partner says which, and
 * finds no partner where the two do not share it.
 */
export function getPartnerProfileId(
  settings: SettingsReader | null | undefined,
  profileId: string | null | undefined,
  data?: keyof Partnership['shared'],
): string | null {
  if (!profileId) return null;
  const partnership = getPartnerships(settings).find(
    ({ human, agent }) => human === profileId || agent === profileId,
  );
  if (!partnership || (data && partnership.shared?.[data] === false)) return null;
  return partnership.human === profileId ? partnership.agent : partnership.human;
}

export function getPartnerProfileRoot(
  settings: SettingsReader | null | undefined,
  profileId: string | null | undefined,
  profilesRoot: string,
  data?: keyof Partnership['shared'],
): string | null {
  const partner = validatePathId(getPartnerProfileId(settings, profileId, data));
  return partner.ok ? existingPath(join(profilesRoot, partner.value)) : null;
}

export function getPartnerMemoryPath(
  settings: SettingsReader | null | undefined,
  profileId: string | null | undefined,
  profilesRoot: string,
  data?: keyof Partnership['shared'],
): string | null {
  const root = getPartnerProfileRoot(settings, profileId, profilesRoot, data);
  return root && existingPath(join(root, 'memories'));
}

/** Stores a partnership at the end of the list, in place of an older one of the same two profiles or with its id. */
export async function addPartnership(
  settings: SettingsStore,
  given: Partial<Partnership> & Pick<Partnership, 'human' | 'agent'>,
  now: Date,
): Promise<Partnership> {
  const { human, agent } = given;
  const { partnerships } = await settings.changeSettings((stored) => {
    const others = partnershipsOf(stored).filter(
      (other) => other.id !== given.id && (other.human !== human || other.agent !== agent),
    );
    const partnership = {
      ...given,
      id: freeId(given.id || `${human}-${agent}`, others),
      name: given.name || `${human} + ${agent}`,
      shared: given.shared ?? { keystones: true, decisions: true, notebook: true },
      createdAt: now.toISOString(),
    };
    return { partnerships: [...others, partnership] };
  });
  return partnerships.at(-1)!;
}

export function removePartnership(settings: SettingsStore, id: string): Promise<void> {
  return removeFirst(settings, (stored) => stored.id === id);
}

/** Removes the partnership of two profiles, unless it was given an id of its own. */
export function removePairing(settings: SettingsStore, human: string, agent: string): Promise<void> {
  const generatedId = `${human}-${agent}`;
  return removeFirst(
    settings,
    (stored) =>
      stored.human === human &&
      stored.agent === agent &&
      stored.id.startsWith(generatedId) &&
      /^(?:-\d+)?$/.test(stored.id.slice(generatedId.length)),
  );
}

async function removeFirst(
  settings: SettingsStore,
  isMeant: (partnership: Partnership) => boolean,
): Promise<void> {
  await settings.changeSettings((stored) => {
    const partnerships = partnershipsOf(stored);
    const meant = partnerships.find(isMeant);
    return { partnerships: partnerships.filter((each) => each !== meant) };
  });
}

/**
 * The profile whose data a request reads or writes: the one it names, else the active one. Not validated, so whoever
 * builds a path from it proves that path.
 */
export function resolveActiveProfileId(
  request: { body?: unknown; query?: unknown } | null | undefined,
  {
    settingsManager,
    activeProfileId,
  }: { settingsManager?: SettingsReader | null; activeProfileId?: string | null } = {},
): string {
  const named = profileIdOf(request?.body) || profileIdOf(request?.query);
  if (typeof named === 'string' && named.trim() !== '') return named.trim();
  return readSettings(settingsManager)?.activeProfileId || activeProfileId || 'default';
}

/** `a-b` with `c` and `a` with `b-c` would share an id, and removing one would remove the other. */
function freeId(wanted: string, partnerships: Partnership[]): string {
  const taken = new Set(partnerships.map((partnership) => partnership.id));
  let id = wanted;
  for (let number = 2; taken.has(id); number++) id = `${wanted}-${number}`;
  return id;
}

function profileIdOf(fields: unknown): unknown {
  return (fields as { profileId?: unknown } | null | undefined)?.profileId;
}

/** For readers only: settings that cannot be read count as none, which a writer would then store. */
function readSettings(settings: SettingsReader | null | undefined): SettingsValues | undefined {
  try {
    return settings?.getSettings();
  } catch {
    return undefined;
  }
}

function partnershipsOf(settings: SettingsValues | undefined): Partnership[] {
  const partnerships: unknown = settings?.partnerships;
  return Array.isArray(partnerships) ? partnerships : [];
}

function existingPath(path: string): string | null {
  return existsSync(path) ? path : null;
}
