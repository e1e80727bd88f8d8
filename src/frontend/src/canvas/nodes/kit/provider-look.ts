import {
  Bird,
  Cpu,
  Feather,
  Flame,
  Gem,
  Hexagon,
  Leaf,
  type LucideIcon,
  Shell,
  Sun,
  Zap,
} from 'lucide-react';
import type { ChatProvider } from '#shared/graph/node-families.js';
import { FAMILY_KEYS, mapFamilies } from '#shared/models/catalog.js';
import type { ProviderSign } from '#shared/models/providers/provider.js';
import { PROVIDER_THEME } from '../../graph/node-themes.js';

const SIGNS: Record<ProviderSign, LucideIcon> = {
  bird: Bird,
  feather: Feather,
  flame: Flame,
  gem: Gem,
  hexagon: Hexagon,
  leaf: Leaf,
  shell: Shell,
  zap: Zap,
};

/** How each provider shows itself on the canvas: its name, its sign and its colours. */
export const PROVIDER_LOOK = {
  ...mapFamilies(({ family, sign }, id) => ({
    label: family,
    icon: SIGNS[sign],
    ...PROVIDER_THEME[FAMILY_KEYS[id]],
  })),
  local: { label: 'Local', icon: Cpu, ...PROVIDER_THEME.local },
  lumora: { label: 'Lumora', icon: Sun, ...PROVIDER_THEME.lumora },
} satisfies Record<ChatProvider, { label: string; icon: LucideIcon }>;
