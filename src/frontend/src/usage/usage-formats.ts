import { MAKERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';

const CENTS = { minimumFractionDigits: 2, maximumFractionDigits: 2 };
const QUOTA_UNIT_NAMES: Record<string, string> = { tavily: 'credits', semrush: 'API units' };

/** US dollars. Single calls cost fractions of a cent, so small amounts keep more digits. */
export function formatCost(dollars: number): string {
  if (!Number.isFinite(dollars) || dollars === 0) return '$0.00';
  // Rounded, it would look like nothing.
  if (dollars > 0 && dollars < 0.00005) return '<$0.0001';
  if (dollars < 0.01) return `$${dollars.toFixed(4)}`;
  return `$${dollars.toFixed(dollars < 1 ? 3 : 2)}`;
}

/** US dollars as people say them: nobody pays a part of a cent. */
export function formatAmount(dollars: number): string {
  if (!Number.isFinite(dollars) || dollars <= 0) return '$0.00';
  return dollars < 0.01 ? 'under 1¢' : `$${dollars.toLocaleString('en-US', CENTS)}`;
}

export function formatUsageTokens(count: number): string {
  if (count < 1000) return String(count);
  return count < 1_000_000 ? `${(count / 1000).toFixed(1)}k` : `${(count / 1_000_000).toFixed(2)}M`;
}

/** For services that bill a quota in place of money. */
export function formatQuota(units: number, provider?: string): string {
  const unit = (provider && QUOTA_UNIT_NAMES[provider]) || 'units';
  return `${formatUsageTokens(units)} ${unit}`;
}

const PROVIDER_NAMES: Record<string, string> = {
  ...MAKERS,
  local: 'On this computer',
  semrush: 'Semrush',
  tavily: 'Tavily',
  twitter: 'X',
};

export function nameProvider(provider: string): string {
  return ownValue(PROVIDER_NAMES, provider) ?? provider;
}
