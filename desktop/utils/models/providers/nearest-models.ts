import { findCloudProvider, PROVIDERS } from '#shared/models/catalog.js';
import { PICTURE_PROVIDERS } from '#shared/models/pictures.js';
import type { ModelFacts } from '#shared/models/providers/model-facts.js';
import { findEnd, toPlainId } from '#shared/models/serving-model.js';

/** Without size and version: `claude-haiku` for Claude Haiku 4.5. */
const NO_NAME = /^(.*\d.*|preview|latest)$/;

const byVersion = new Intl.Collator('en', { numeric: true }).compare;

/**
 * Who may answer for a model that its provider has ended without notice, best first: the nearest model of the same kind, the
 * nearest one, or the newest of the kind that the program has never heard of. Offers nothing for a model that it does not know.
 */
export function listNearestModels(modelId: string, offeredIds: readonly string[]): string[] {
  const provider = findCloudProvider(modelId);
  const models = Object.entries<ModelFacts>(provider ? PROVIDERS[provider].models : {});
  const plainId = toPlainId(modelId);
  const place = models.findIndex(([id]) => id === modelId || toPlainId(id) === plainId);
  if (place < 0) return [];

  const offered = new Set(offeredIds.map(toPlainId));
  const isSameKind = (id: string) => nameKind(id) === nameKind(modelId);
  const known = models
    // The newest stand in no menu, and have no tier.
    .map(([id, { tier, window }], index) => ({
      id,
      talks: tier ?? window,
      distance: Math.abs(index - place),
    }))
    .filter(({ id, talks }) => (draws(modelId) ? draws(id) : talks) && toPlainId(id) !== plainId)
    .filter(({ id }) => offered.has(toPlainId(id)))
    .filter(({ id }) => !findEnd(id).successor && !id.endsWith('-1m'))
    .sort((a, b) => a.distance - b.distance)
    .map(({ id }) => id);
  const knownIds = new Set(models.map(([id]) => toPlainId(id)));
  const unknown = offeredIds.filter((id) => isSameKind(id) && !knownIds.has(toPlainId(id)));
  return [
    ...known.filter(isSameKind),
    ...known.filter((id) => !isSameKind(id)),
    ...unknown.sort(byVersion).slice(-1),
  ];
}

function draws(modelId: string): boolean {
  return Object.values(PICTURE_PROVIDERS).some(({ models }) => Object.hasOwn(models, modelId));
}

function nameKind(modelId: string): string {
  return modelId
    .split('-')
    .filter((part) => !NO_NAME.test(part))
    .join('-');
}
