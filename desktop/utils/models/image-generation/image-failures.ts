import type { ImageProvider } from '#shared/chat/image-generation.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { describeProviderFailure, readProviderWords } from '../chat/provider-failure.js';

export type ImageFailure = { status: number; error: string; details: string; code?: string };

type ProviderError = { status: unknown; code: string; message: string; model: string };

const BLOCKED = 'Image generation blocked by content policy';
const QUOTA_CODES = ['billing_hard_limit_reached', 'insufficient_quota'];

const JUDGES: Record<ImageProvider, (error: ProviderError) => Omit<ImageFailure, 'details'> | undefined> = {
  openai({ status, code, message, model }) {
    if (status === 429 || QUOTA_CODES.includes(code)) {
      return { status: 429, error: 'OpenAI billing or quota limit reached' };
    }
    if (status === 400 && (code === 'content_policy_violation' || /content policy/i.test(message))) {
      return { status: 400, error: BLOCKED };
    }
    if (status === 403 && (message.includes('verify') || /must be verified|organization/i.test(message))) {
      return { status: 403, error: askToVerify(model), code: 'org_verification_required' };
    }
  },
  gemini({ status, message }) {
    if (status === 429 || /quota/i.test(message)) {
      return { status: 429, error: 'Google API quota limit reached' };
    }
    if (/SAFETY|content policy|blocked/.test(message)) return { status: 400, error: BLOCKED };
  },
  grok({ status, message }) {
    if (status === 429) return { status: 429, error: 'xAI quota limit reached' };
    if (/content policy/i.test(message)) return { status: 400, error: BLOCKED };
  },
};

/** Puts into words why there is no image, and what the user can do about it. */
export function describeImageFailure(provider: ImageProvider, model: string, error: unknown): ImageFailure {
  const { status, code } = recordOf(error);
  const message = withoutStatus(readProviderWords(error));
  const judged = JUDGES[provider]({ status, code: textOf(code), message, model });
  const otherwise = `Failed to generate image: ${withoutStatus(describeProviderFailure(error))}`;
  return { status: 500, error: otherwise, ...judged, details: message };
}

/** One library puts it before the provider's own words. */
function withoutStatus(text: string): string {
  return text.replace(/^\d{3} /, '');
}

function askToVerify(model: string): string {
  return `OpenAI organization verification required to use ${model}. Verify your organization on the settings page of OpenAI's platform (platform.openai.com, Settings > Organization > General). After that, access may take up to 15 minutes to arrive. Meanwhile, switch the node to DALL-E 3, which needs no verification.`;
}
