import { Cpu, Feather, Gem, Hexagon, type LucideIcon, Sun, Zap } from 'lucide-react';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { PROVIDER_THEME } from '../../graph/node-themes.js';

/** How each provider shows itself on the canvas: its name, its sign and its colours. */
export const PROVIDER_LOOK = {
  claude: { label: 'Claude', icon: Feather, ...PROVIDER_THEME.claude },
  gpt: { label: 'GPT', icon: Hexagon, ...PROVIDER_THEME.gpt },
  gemini: { label: 'Gemini', icon: Gem, ...PROVIDER_THEME.gemini },
  grok: { label: 'Grok', icon: Zap, ...PROVIDER_THEME.grok },
  local: { label: 'Local', icon: Cpu, ...PROVIDER_THEME.local },
  lumora: { label: 'Lumora', icon: Sun, ...PROVIDER_THEME.lumora },
} satisfies Record<ChatProvider, { label: string; icon: LucideIcon }>;
