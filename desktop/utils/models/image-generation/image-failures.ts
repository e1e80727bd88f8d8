import { MAKERS } from '#shared/models/catalog.js';
import type { PictureProvider } from '#shared/models/pictures.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { describeProviderFailure, readProviderWords } from '../chat/provider-failure.js';

export type ImageFailure = { status: number; error: string; details: string; code?: string };

const OUT_OF_QUOTA = /quota|billing_hard_limit/i;
const BLOCKED = /content.policy|safety|blocked/i;
const UNVERIFIED = /verif|organization/i;

/** Puts into words why there is no image, and what the user can do about it. */
export function describeImageFailure(provider: PictureProvider, model: string, error: unknown): ImageFailure {
  const details = withoutStatus(readProviderWords(error));
  return { ...judge(provider, model, error, details), details };
}

function judge(
  { account, limitName = 'quota', verificationPage }: PictureProvider,
  model: string,
  error: unknown,
  details: string,
): Omit<ImageFailure, 'details'> {
  const { status, code } = recordOf(error);
  const report = `${textOf(code)} ${details}`;
  const maker = MAKERS[account];
  if (status === 403 && verificationPage && UNVERIFIED.test(report)) {
    const words = `${maker} organization verification required to use ${model}. Verify your organization on ${verificationPage}. After that, access may take up to 15 minutes to arrive. Meanwhile, another provider can draw, if you have its key.`;
    return { status, error: words, code: 'org_verification_required' };
  }
  if (status === 429 || OUT_OF_QUOTA.test(report)) {
    return { status: 429, error: `${maker} ${limitName} limit reached` };
  }
  if (BLOCKED.test(report)) return { status: 400, error: 'Image generation blocked by content policy' };
  const words = withoutStatus(describeProviderFailure(error));
  return { status: 500, error: `Failed to generate image: ${words}` };
}

/** One library puts it before the provider's own words. */
function withoutStatus(text: string): string {
  return text.replace(/^\d{3} /, '');
}
