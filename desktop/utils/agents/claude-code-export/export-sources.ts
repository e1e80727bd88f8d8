import { dirname, join } from 'node:path';
import { readIfPresent } from '../../../../src/backend/base/files/json-file.js';
import type { Keystone } from '../../../../src/shared/keystones.js';
import { recordOf, textOf } from '../../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { isShared } from '../../knowledge/keystones/tellable-keystones.js';
import { createIdentityFiles } from '../../models/chat/identity-files.js';
import { readMetadata } from '../../system/profiles/profile-metadata.js';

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
export async function readExportSources(context: ExportSourcesContext): Promise<ExportSources> {
  const { debugLog, resolvedPaths } = context;
  const profileRoot = dirname(resolvedPaths.memoryPath);
  const metadata = readMetadata(profileRoot) ?? {};
  const core = recordOf(metadata.core_profile);
  const orNothing = <T>(reading: Promise<T>, nothing: T, source: string) =>
    reading.catch(() => {
      debugLog(`[ExportCC] ${source} could not be read`);
      return nothing;
    });
  const [givenName, brief, keystones] = await Promise.all([
    orNothing(readGivenName(profileRoot), '', 'identity.json'),
    orNothing(createIdentityFiles(resolvedPaths).readBrief(), '', 'the brief'),
    orNothing(readKeystones(context), [], 'the keystones'),
  ]);
  const names = [core.name, givenName, metadata.name].map((name) => textOf(name).trim());
  return {
    profileId: textOf(metadata.id) || textOf(core.id) || 'default',
    name: names.find(Boolean) ?? 'User',
    brief: brief.trim(),
    keystones,
  };
}

async function readGivenName(profileRoot: string): Promise<string> {
  const text = await readIfPresent(join(profileRoot, 'profile', 'identity.json'));
  return textOf(recordOf(JSON.parse(text ?? '{}')).name);
}

/** All that the user has approved, superseded ones too, but for those that they keep from outside assistants. */
async function readKeystones({ keystoneIndexUtils, getKeystoneBaseDir }: ExportSourcesContext) {
  if (!keystoneIndexUtils) return [];
  const { approved = [] } = await keystoneIndexUtils.readIndex(getKeystoneBaseDir());
  return approved
    .map(keystoneIndexUtils.hydrateDefaults)
    .filter((keystone) => keystone.content && isShared(keystone));
}
