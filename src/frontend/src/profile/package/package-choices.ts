import { createPrivacyChoices } from '#lib/settings/privacy-choices.js';
import { STORAGE_KEYS } from '#lib/window/storage.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { DEFAULT_OPTIONS, EXPORT_FORMATS, type PackageOptions, REDACTIONS } from './package-options.js';

/** How the package was to be last time, above all what was to be taken out. */
export const packageChoices = createPrivacyChoices<PackageOptions>(STORAGE_KEYS.packagePrivacy, (kept) => {
  const flags = recordOf(kept.redact);
  const redact = { ...DEFAULT_OPTIONS.redact };
  for (const { flag } of REDACTIONS) redact[flag] = flags[flag] === true;
  return {
    format: EXPORT_FORMATS.find(({ id }) => id === kept.format)?.id ?? DEFAULT_OPTIONS.format,
    includeKeystones: kept.includeKeystones === true,
    redact,
    preserveTerms: textOf(kept.preserveTerms),
  };
});
