import { ownValue } from '#shared/values/unknown-values.js';

/** The same hues as on the canvas, where a source belongs to a provider. */
const COLORS: Record<string, string> = {
  chatgpt: '#3b82f6',
  claude: '#22c55e',
  'claude code': '#34d399',
  gemini: '#ef4444',
  grok: '#f97316',
  cursor: '#a78bfa',
  twitter: '#38bdf8',
  kestrelbay: '#e7ecf5',
  lumora: '#fbbf24',
  keystone: '#fcd34d',
  'ingested-documents': '#fb7185',
};

const OTHERS = ['#818cf8', '#2dd4bf', '#f472b6', '#a3e635', '#94a3b8', '#c084fc'];

/** Each folder keeps its colour, whatever lies beside it. */
export function colorOfSource(name: string): string {
  const key = name.toLowerCase();
  const sum = [...key].reduce((total, letter) => total + letter.charCodeAt(0), 0);
  return ownValue(COLORS, key) ?? OTHERS[sum % OTHERS.length]!;
}
