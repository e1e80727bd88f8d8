export { DECK } from './glimmerwork-cards.js';

/** What a commission is told of its category. `{word}` stands for a category of the user's own. */
export const FLAVOR_LINES: Readonly<Record<string, string>> = {
  beautiful:
    'Beauty, in whatever sense speaks to you: sublime, delicate, vast or quiet. The only brief is that someone passing by might stop scrolling and simply watch.',
  fun: 'Something that makes a person grin: a toy, a game, a contraption. Delight matters more than depth here, and if making it makes you smile, it works.',
  mysterious:
    'A piece that raises a question and does not answer it. Atmosphere, suggestion, and the feeling that there is more just out of frame.',
  spooky:
    'A pleasant shiver by the campfire, not a trauma. Unease is welcome; gore and shock can stay outside.',
  calm: 'A piece to breathe with: one that somebody might leave open in a corner of the screen on a hard day.',
  living:
    'A piece that behaves as if it wanted things. Growth, flocking, curiosity: life-like rather than lifelike.',
  custom: "The curator has chosen the word '{word}'. Interpret it however feels truest to you.",
};

/** Subjects that only commissions of one category draw, beside those of the deck. */
export const CATEGORY_SUBJECTS: Readonly<Record<string, readonly string[]>> = {
  fun: [
    'marble runs',
    'bouncing physics toys',
    'fireworks',
    'pinball',
    'confetti cannons',
    'dominoes',
    'claw machines',
    'bubble wrap',
    'rube goldberg chains',
  ],
  mysterious: [
    'signals from nowhere',
    'locked doors',
    'star charts',
    'ciphers',
    'distant lighthouses',
    'radio static',
    'ancient instruments',
    'maps to unnamed places',
  ],
  spooky: [
    'fog banks',
    'abandoned lighthouses',
    'CRT ghosts',
    'moths at a porch light',
    'shadow puppets',
    'séance candles',
    'drowned forests',
    'things glimpsed in mirrors',
  ],
  calm: [
    'steady rain',
    'tea steam',
    'koi ponds',
    'breathing circles',
    'zen gardens',
    'slow clouds',
    'lapping shorelines',
  ],
  living: [
    'flocking creatures',
    'growing gardens',
    'cell colonies',
    'tiny ecosystems',
    'curious digital critters',
    'coral spawning',
  ],
};

/** The cards, by name, that can make a place with depth. Worlds and dioramas draw no others. */
export const SCENE_CARDS: { techniques: readonly string[]; stacks: readonly string[] } = {
  techniques: [
    'instanced meshes (three.js)',
    'point clouds (three.js)',
    'noise displacement',
    'SDF raymarching',
    'parametric surfaces & the superformula',
    'Voronoi / Delaunay',
    'L-systems',
    'boids / flocking',
    'orbital mechanics',
    'metaballs',
  ],
  stacks: [
    'Ember Field',
    'Deep Water',
    'Cathedral of Instances',
    'Molten Glass',
    'Silk',
    'Lake Glass',
    'First Light',
    'Swarm Theater',
    'Bloomfall',
  ],
};

/** Where pieces may load libraries from. They are told so; the viewer lets them load only what the application has. */
export const ALLOWED_CDNS: readonly string[] = [
  'cdn.jsdelivr.net',
  'unpkg.com',
  'esm.sh',
  'cdnjs.cloudflare.com',
  'fonts.googleapis.com',
  'fonts.gstatic.com',
];

/** The releases of three.js that pieces can count on. The build puts their files where the server has `gwLibPrefix`. */
export const RUNTIME = {
  threeVersion: '0.170.0',
  /** The last release that also comes as one plain script. */
  umdVersion: '0.159.0',
  gwLibPrefix: '/gw-lib',
  /** Pieces for older releases would break with this one. */
  minRewriteMinor: 150,
  /** For a piece to copy: it names addresses that work anywhere, and that the viewer knows. */
  importMapSnippet(): string {
    const release = `https://cdn.jsdelivr.net/npm/three@${RUNTIME.threeVersion}`;
    const imports = {
      three: `${release}/build/three.module.js`,
      'three/addons/': `${release}/examples/jsm/`,
    };
    return `<script type="importmap">\n${JSON.stringify({ imports })}\n</script>`;
  },
};
