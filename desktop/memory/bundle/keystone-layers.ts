import { getDataFolders } from '#base/paths/data-root.js';
import { textOf } from '#shared/values/unknown-values.js';
import { keystoneMark } from '#store/privacy/marked-record.js';
import { notePassage } from '#store/privacy/told-passages.js';
import type { KeystoneIndexUtils } from '../../utils/knowledge/keystones/keystone-index.js';
import { getPartnerMemoryPath, getPartnerProfileId } from '../../utils/system/profiles/partnerships.js';
import type { MemoryServices } from '../pipeline-context.js';
import { createPiece, type Layer } from './pieces.js';

const LEADING_CATEGORIES = ['identity', 'preference', 'rule', 'objective', 'constraint', 'glossary'];

type Keystone = ReturnType<KeystoneIndexUtils['hydrateDefaults']>;

type KeystoneServices = Pick<
  MemoryServices,
  'keystoneIndexUtils' | 'getKeystoneBaseDir' | 'settingsManager' | 'activeProfileId' | 'KESTRELBAY_ROOT'
>;

type KeystoneReader = Pick<KeystoneServices, 'keystoneIndexUtils'>;

/** What the user has approved, for a prompt outside of the bundle. Empty when there is nothing. */
export async function describeKeystones(
  services: KeystoneReader & Pick<KeystoneServices, 'getKeystoneBaseDir'>,
): Promise<string> {
  return writeSections(await readOwn(services));
}

/** The user's approved facts, and those of the partner profile. For one bundle: the second leaves out what the first says. */
export function createKeystoneLayers(services: KeystoneServices) {
  const { settingsManager, activeProfileId, KESTRELBAY_ROOT } = services;
  const ownTexts = new Set<string>();

  const keystones: Layer = async () => {
    const own = await readOwn(services);
    for (const { content } of own) ownTexts.add(comparable(content));
    if (own.length === 0) return undefined;
    return createPiece('keystones', `${own.length} keystones`, writeSections(own));
  };

  const partnerKeystones: Layer = async () => {
    const partnerId = getPartnerProfileId(settingsManager, activeProfileId);
    const { PROFILES_ROOT } = getDataFolders(KESTRELBAY_ROOT);
    const memoryPath = getPartnerMemoryPath(settingsManager, activeProfileId, PROFILES_ROOT, 'keystones');
    if (!memoryPath) return undefined;
    const news = (await readApproved(services, memoryPath)).filter(
      ({ content }) => !ownTexts.has(comparable(content)),
    );
    if (news.length === 0) return undefined;
    for (const keystone of news) notePassage(keystone.content, keystone);
    const lines = news.map(({ content }) => `- ${content}`);
    return createPiece(
      'partnerKeystones',
      `${news.length} keystones from partner profile (${partnerId})`,
      [`## Partner Observations (from ${partnerId})`, ...lines].join('\n'),
    );
  };

  return { keystones, partnerKeystones };
}

/** Those of single projects are told where these are open. */
async function readOwn(
  services: KeystoneReader & Pick<KeystoneServices, 'getKeystoneBaseDir'>,
): Promise<Keystone[]> {
  const approved = await readApproved(services, services.getKeystoneBaseDir());
  return approved.filter(({ projectId }) => !projectId);
}

async function readApproved({ keystoneIndexUtils }: KeystoneReader, baseDir: string): Promise<Keystone[]> {
  if (!keystoneIndexUtils) return [];
  const { approved = [] } = await keystoneIndexUtils.readIndex(baseDir);
  return (
    approved
      .map((keystone) => keystoneIndexUtils.hydrateDefaults(keystone))
      // Without its text, a record that was damaged by hand would cost the user all the others.
      .filter(({ status, content }) => status !== 'superseded' && textOf(content).trim() !== '')
  );
}

function comparable(content: string): string {
  return content.trim().toLowerCase();
}

function writeSections(keystones: Keystone[]): string {
  const categories = new Set([...LEADING_CATEGORIES, ...keystones.map(categoryOf)]);
  return [...categories]
    .flatMap((category) => {
      const group = keystones.filter((keystone) => categoryOf(keystone) === category);
      if (group.length === 0) return [];
      const title = category.charAt(0).toUpperCase() + category.slice(1);
      return [`## ${title}`, ...group.sort(byWeight).map(writeLine)];
    })
    .join('\n');
}

function categoryOf({ category }: Keystone): string {
  return textOf(category) || 'note';
}

function byWeight(a: Keystone, b: Keystone): number {
  return (
    b.activation - a.activation ||
    b.confidence - a.confidence ||
    Date.parse(b.lastConfirmedAt) - Date.parse(a.lastConfirmedAt)
  );
}

function writeLine(keystone: Keystone): string {
  const { id, confidence, activation } = keystone;
  // A line is one keystone to whoever shortens the list.
  const content = keystone.content.trim().replaceAll(/(?<!\s)\s*\n\s*/g, ' ');
  notePassage(content, keystone, { madeFrom: [keystoneMark(String(id))] });
  const marks = [
    ...(confidence < 0.7 ? [`conf:${confidence}`] : []),
    ...(activation < 0.4 ? ['low-act'] : []),
  ];
  return marks.length > 0 ? `- ${content} (${marks.join(', ')})` : `- ${content}`;
}
