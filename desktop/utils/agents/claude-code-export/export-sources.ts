/*
 * Collects what an export says about a profile: its id, the user's name, Lumora's brief and the
 * approved keystones. `readExportSources` runs the whole reading for the audience `outside`, so
 * new sources belong inside `readSources`. There the metadata comes first, from the folder that
 * holds the memory folder, and the other three are read at the same time.
 */
import { dirname, join } from 'node:path';
import type { Keystone } from '#shared/memory/keystones.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { runAs } from '#store/privacy/audience.js';
import type { RouteContext } from '../../../server/route-context.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { openUserIdentity } from '../../profile/profile-store/user-identity.js';
import { readMetadata, readProfileId } from '../../system/profiles/profile-metadata.js';

export type ExportSourcesContext = Pick<
  RouteContext,
  'debugLog' | 'getKeystoneBaseDir' | 'keystoneIndexUtils' | 'resolvedPaths'
>;

/** Everything about the profile that an export is made of. */
export type ExportSources = {
  profileId: string;
  /** Of the user. */
  name: string;
  /** What Lumora says of herself, or nothing. */
  brief: string;
  keystones: Keystone[];
};

/** Reads anew each time. What cannot be read is left out. */
export function readExportSources(context: ExportSourcesContext): Promise<ExportSources> {
  return runAs('outside', () => readSources(context));
}

async function readSources(context: ExportSourcesContext): Promise<ExportSources> {
  const { debugLog, resolvedPaths } = context;
  const profileRoot = dirname(resolvedPaths.memoryPath);
  const metadata = readMetadata(profileRoot) ?? {};
  const core = recordOf(metadata.core_profile);
  // Turns a failed reading into its empty value and a line in the log. Without it, one rejection
  // would fail `Promise.all` and lose the other results.
  const orNothing = <T>(reading: Promise<T>, nothing: T, source: string) =>
    reading.catch(() => {
      debugLog(`[ExportCC] ${source} could not be read`);
      return nothing;
    });
  const [given, brief, keystones] = await Promise.all([
    orNothing(openUserIdentity(join(profileRoot, 'profile')).read(), null, 'identity.json'),
    orNothing(createIdentityFiles(resolvedPaths).readBrief(), '', 'the brief'),
    orNothing(readKeystones(context), [], 'the keystones'),
  ]);
  // In order of preference. Trimmed before the choice, so a name of mere spaces gives way to the
  // next one, and `User` stands in when all are blank.
  const names = [core.name, given?.name, metadata.name].map((name) => textOf(name).trim());
  return {
    profileId: readProfileId(profileRoot),
    name: names.find(Boolean) ?? 'User',
    brief: brief.trim(),
    keystones,
  };
}

/** All that the user has approved, superseded ones too. */
async function readKeystones({ keystoneIndexUtils, getKeystoneBaseDir }: ExportSourcesContext) {
  // Without the index there are no keystones, and this is not logged as a failure.
  if (!keystoneIndexUtils) return [];
  const { approved = [] } = await keystoneIndexUtils.readIndex(getKeystoneBaseDir());
  // Defaults are filled in before the filter, which drops keystones without content.
  return approved.map(keystoneIndexUtils.hydrateDefaults).filter(({ content }) => content);
}
