/** How a piece is made. The hints are what helps a model to do it well. */
export type CraftCard = { name: string; hints?: string };

/** A look that is composed already. */
export type StackCard = CraftCard & { stack: string };

/** The colours lead from dark to light unless the note says otherwise. */
export type Palette = { name: string; ramp: readonly string[]; note?: string };

type Deck = {
  subjects: readonly string[];
  techniques: readonly CraftCard[];
  stacks: readonly StackCard[];
  palettes: readonly Palette[];
  moods: readonly string[];
  motion: readonly string[];
  interaction: readonly string[];
};

/**
 * What hands of inspiration are drawn from. No two cards or palettes share a name, and no plain text has theirs: a hand is
 * only a list of texts. The other texts of a card reach the model that makes the piece, and nobody else.
 */
export const DECK: Deck = {
  subjects: [
    'tide pools',
    'jellyfish',
    'a lighthouse in weather',
    'migrating birds',
    'a greenhouse at night',
    'paper lanterns',
    'a city seen from a plane',
    'mushrooms after rain',
    'a clockmaker’s bench',
    'auroras',
    'the inside of a seashell',
    'a train crossing a viaduct',
    'dandelion seeds',
    'sand dunes',
    'frost on a window',
    'a drifting space station',
    'bioluminescent plankton',
    'an orchard in four seasons',
    'kites',
    'a library without end',
    'salt flats',
    'a thunderstorm far away',
    'origami animals',
    'the rings of a planet',
    'rivers from above',
    'fireflies',
    'a carousel out of season',
    'glaciers calving',
    'a music box',
    'terraced hillsides',
    'meteor showers',
    'a rooftop garden',
    'whale song',
    'stained glass',
    'a harbour before dawn',
    'spider silk with dew',
    'hot-air balloons',
    'a loom',
    'canyons',
    'comets',
    'a snow globe',
    'ferns unrolling',
    'ink in water',
    'a night market',
    'crystals growing',
    'wind over tall grass',
    'a floating island',
    'tree rings',
    'an observatory',
    'moss and stone',
    'a weather map that dreams',
    'the last star',
  ],
  techniques: [
    {
      name: 'instanced meshes (three.js)',
      hints:
        'One InstancedMesh carries tens of thousands of bodies in a single draw call. Give each its own phase and scale from a seeded generator, colour them with setColorAt along a ramp, and animate in the vertex shader (onBeforeCompile) instead of rewriting matrices each frame. Variation in size, with many small and few large, is what makes a crowd look natural.',
    },
    {
      name: 'point clouds (three.js)',
      hints:
        'One BufferGeometry and one ShaderMaterial. Set gl_PointSize from distance, draw a soft round sprite in the fragment shader, use additive blending with depthWrite off, and keep each point dim so that density, not brightness, makes the light. Move the points in the vertex shader with a time uniform.',
    },
    {
      name: 'noise displacement',
      hints:
        'Push vertices along their normals by layered noise, and derive the new normals from two neighbouring samples, or the light will lie. Warp the coordinates of the noise with more noise before the last octave: that turns hills into weather.',
    },
    {
      name: 'SDF raymarching',
      hints:
        'One full-screen triangle. March at most 80 to 100 steps, scale steps by 0.8 where space is bent, and stop early at a far plane hidden in fog. Smooth unions (smin) give shapes that belong together. Render into a buffer of half size and let the browser scale it up.',
    },
    {
      name: 'parametric surfaces & the superformula',
      hints:
        'Six numbers make a starfish or a seed pod; ease slowly between sets of them rather than jumping. Build the grid once and evaluate the formula in the vertex shader. Thin lines along one parameter look finer than a filled surface.',
    },
    {
      name: 'Voronoi / Delaunay',
      hints:
        'Relax the sites a few times towards the centres of their cells before the first frame; evenness is what makes cells look grown. In a shader, the distance between the nearest and second nearest site gives clean borders. Let sites drift, never jitter.',
    },
    {
      name: 'L-systems',
      hints:
        'Five or six generations are plenty. Taper each branch, bend angles by a few seeded degrees, and let growth be seen: draw by depth over time, with the tips last. Sway from the root up, with more of it towards the leaves.',
    },
    {
      name: 'boids / flocking',
      hints:
        'Separation, alignment and cohesion over a spatial grid keep thousands cheap. Limit turning, not only speed, and give the flock something to care about: a slow attractor, a shy spot, a dusk to return home by.',
    },
    {
      name: 'orbital mechanics',
      hints:
        'Integrate with velocity Verlet and a softened force, so that close passes do not explode. Long fading trails tell more than the bodies do. Start near resonance and the figures will close almost, but never quite.',
    },
    {
      name: 'metaballs',
      hints:
        'In a fragment shader, sum r²/d² over a dozen balls and take the threshold with smoothstep. Colour by the sum beneath the surface for depth, and light the edge from the gradient. Slow, unequal radii look like liquid; equal ones look like a screensaver.',
    },
    {
      name: 'flow fields',
      hints:
        'Take the curl of a noise field and particles never pile up. Draw short, thin strokes over a canvas that is never quite cleared, and let the field itself turn over a minute or two. Colour by direction or age, not at random.',
    },
    {
      name: 'reaction-diffusion',
      hints:
        'Gray-Scott in two ping-ponged float textures, eight to sixteen steps per frame. Start around feed 0.037 and kill 0.06, and let both vary gently across the picture: then spots, mazes and waves live side by side.',
    },
    {
      name: 'cellular automata',
      hints:
        'Show age, not only life: cells that cool as they grow old turn a rule into a landscape. Draw through one ImageData, scaled up without smoothing, and reseed a quiet corner when everything settles.',
    },
    {
      name: 'strange attractors',
      hints:
        'Plot millions of faint points into a float array and show the logarithm of their density. Move one coefficient by hairs, over minutes. Keep within bounds known to stay chaotic, and check for runaways.',
    },
    {
      name: 'fragment-shader painting',
      hints:
        'Compose in layers, from far to near, as a painter would. Warp the domain before sampling noise, mix colours along a short ramp, and add a breath of grain at the end to keep gradients from banding.',
    },
    {
      name: 'SVG with living filters',
      hints:
        'feTurbulence with feDisplacementMap makes paper, water and smoke. Filters run on the processor, so keep their region small, and animate the scale of the displacement rather than the turbulence itself.',
    },
    {
      name: 'kinetic typography',
      hints:
        'Choose few words and let them behave: fall, queue, lean on each other. Measure each glyph once. System fonts with tight tracking look better than a web font that may never arrive.',
    },
    {
      name: 'Truchet tiles',
      hints:
        'Quarter arcs at two or three scales weave into one continuous line. Turn tiles in waves, a few at a time, with eased quarter turns, and give the strands an over and an under.',
    },
    {
      name: 'cloth & springs',
      hints:
        'Verlet points with a handful of constraint passes per step, at a fixed time step. Let wind be noise that travels across the cloth. Shade by how far each cell is folded.',
    },
    {
      name: 'moiré & interference',
      hints:
        'Two fine line patterns and a tiny difference between them do all the work. Keep strokes crisp at the device’s resolution and movement very slow: the large figure moves many times faster than its parts.',
    },
    {
      name: 'harmonographs',
      hints:
        'Sum three or four damped sine waves of nearly whole ratios. Draw with a pen that gets lighter as it speeds up, and begin the next drawing while the last one fades.',
    },
    {
      name: 'space colonization',
      hints:
        'Scatter points of attraction within a shape, and let branches grow towards the nearest until they reach them. Thicken each parent by its children. It grows veins, roots, rivers and lightning alike.',
    },
    {
      name: 'character grids',
      hints:
        'Choose the signs by how much ink they hold, and measure that instead of guessing. Draw each glyph once into an atlas. A second grid for colour, at half the resolution, gives depth at no cost.',
    },
    {
      name: 'generative sound',
      hints:
        'A pentatonic scale cannot go wrong. Use sine or triangle voices with slow attacks, a delay that feeds back through a low-pass filter, and events that are tied to what is seen. Nothing sounds before the viewer asks for it.',
    },
    {
      name: 'CSS 3-D paper craft',
      hints:
        'preserve-3d, a long perspective and flat shades for each side of a fold. Animate only transform and opacity. A single soft shadow under everything makes it sit on a table.',
    },
  ],
  stacks: [
    {
      name: 'Ember Field',
      stack:
        'ten thousand small glowing instances drifting low over dark ground, warm light pooling where they gather, a soft bloom over all of it, and heat that bends the far end of the view',
      hints:
        'UnrealBloomPass at half resolution, strength below 0.8, threshold just above the ground’s brightness. Let embers flicker on periods of their own; a shared one reads as a blinking sign.',
    },
    {
      name: 'Deep Water',
      stack:
        'exponential blue-green fog, slow shafts of light from above, drifting motes at three depths, and large shapes that are only ever half seen',
      hints:
        'Fade everything to the colour of the fog, never to black. Caustics are two layers of warped cell noise, multiplied. Give the camera a slow swell of a few centimetres.',
    },
    {
      name: 'Cathedral of Instances',
      stack:
        'one simple element repeated thousands of times into vaults, ribs and aisles, lit by a single tall window of light, with dust in its beam',
      hints:
        'Build the order from a few nested loops and symmetries, then take away one piece in fifty. Scale is told by one thing of known size, such as a chair, a lamp or a bird.',
    },
    {
      name: 'Molten Glass',
      stack:
        'slow, thick, refracting bodies that merge and part, with bright rims, tinted depths and a dark studio reflected in them',
      hints:
        'MeshPhysicalMaterial with transmission is costly, so keep to a few bodies; or fake it with a matcap and a fresnel rim. PMREMGenerator over a small scene of soft boxes gives reflections without loading a picture.',
    },
    {
      name: 'Silk',
      stack:
        'long translucent ribbons that follow each other through the air, overlapping into deeper colour, with a sheen that runs along the folds',
      hints:
        'Draw strips whose points trail a leading one with a delay. Use normal blending with low opacity and depthWrite off, and light them by the angle between surface and eye.',
    },
    {
      name: 'Lake Glass',
      stack:
        'a still, dark mirror of water under a wide evening sky, everything doubled, and now and then one ring that spreads',
      hints:
        'Mirror the scene by drawing it a second time upside down below the surface, a little darker and bluer, disturbed by the faintest noise. The horizon belongs at a third of the height, not the middle.',
    },
    {
      name: 'First Light',
      stack:
        'layers of hills in mist, each paler than the one before, a sun that is about to arrive, and long shadows that slowly grow shorter',
      hints:
        'Depth comes from value, not detail: five or six layers, each mixed further into the colour of the sky. Move the light over minutes, and let the fog burn off with it.',
    },
    {
      name: 'Swarm Theater',
      stack:
        'a dark stage with one spotlight, in which a great flock of small bodies forms, for a moment, something one could name, and lets it go again',
      hints:
        'Sample target points from a shape and let the flock be drawn to them by a force that swells and ebbs. Hold the figure no longer than a few seconds. Arrivals should differ in time by a second or more.',
    },
    {
      name: 'Bloomfall',
      stack:
        'petals, spores or snow falling through layered depth, near ones large and blurred, far ones small and sharp, settling into drifts on whatever stands in the way',
      hints:
        'Three instanced layers with their own speed and softness. Each flake turns about its own axis and swings as it falls. Recycle those that leave, above the view and at another place.',
    },
    {
      name: 'Ink Garden',
      stack:
        'black brush strokes on warm paper that grow into stems and leaves, bleed a little at their edges, and carry one single red',
      hints:
        'Stamp a soft, uneven brush along a curve, with pressure as its width. Multiply with a paper grain made of noise. Leave half of the sheet empty.',
    },
    {
      name: 'Signal Bloom',
      stack:
        'fine phosphor lines on a curved dark screen that draw, fade and leave an afterglow, as if an old instrument had begun to dream',
      hints:
        'Fade the last frame by a few percent in place of clearing it. Draw each line twice, wide and faint, then thin and bright. A little barrel distortion and scan lines go a long way; flicker does not.',
    },
    {
      name: 'Paper Theater',
      stack:
        'cut-paper silhouettes in seven or eight layers, lit from behind, that slide past each other with the gentlest parallax',
      hints:
        'Every layer is one path with a soft inner shadow along its cut edge. Light comes from the last layer. Tilt with the pointer by a few pixels at most, and drift when nobody is there.',
    },
  ],
  palettes: [
    { name: 'Harbour Dusk', ramp: ['#0b1320', '#1f3a5f', '#5b7a9d', '#d98e73', '#ffe3c2'] },
    { name: 'Kelp & Brass', ramp: ['#0d1b16', '#1f4037', '#5c7a4f', '#b8944a', '#f3e3b3'] },
    {
      name: 'Ember & Ash',
      ramp: ['#120d0c', '#3a2a28', '#7b3b2a', '#e2622b', '#ffd08a'],
      note: 'mostly ash; the two bright colours together should cover less than a tenth of the picture',
    },
    { name: 'Glacier', ramp: ['#071a2b', '#17496b', '#4f9bb5', '#a9dbe2', '#f4fcfb'] },
    { name: 'Plum Orchard', ramp: ['#1a1020', '#4a2545', '#8f4a6b', '#d98fa0', '#fbe6dc'] },
    {
      name: 'Riso Print',
      ramp: ['#22223b', '#0078bf', '#ff665e', '#ffb511', '#f7f3e8'],
      note: 'inks on paper: the last colour is the sheet, and overlaps multiply',
    },
    { name: 'Moss Hour', ramp: ['#10160f', '#2d4228', '#62804a', '#a9b97c', '#eef0d2'] },
    { name: 'Signal Green', ramp: ['#020806', '#06281c', '#0f6b46', '#35d08a', '#d6ffe9'] },
    { name: 'Desert Noon', ramp: ['#3b1f1a', '#8f4b2e', '#cf8a55', '#ecc592', '#fbf0dc'] },
    { name: 'Ultraviolet', ramp: ['#0a0618', '#2a1259', '#6430b8', '#b07cf0', '#f4e4ff'] },
    {
      name: 'Ink & Vermilion',
      ramp: ['#16130f', '#4b443b', '#a79c8a', '#f2eadb', '#d8392b'],
      note: 'ink to paper in four steps; the vermilion is a seal and appears once',
    },
    { name: 'Tidewater', ramp: ['#06202a', '#0f4c5c', '#2c8c8c', '#8fd1b8', '#f2f7dc'] },
    { name: 'Candlelight', ramp: ['#140b07', '#40210f', '#935020', '#e5a044', '#fff1c9'] },
    { name: 'Snow Blue', ramp: ['#1d2a3a', '#54708c', '#97b1c6', '#d3e0ea', '#ffffff'] },
    {
      name: 'Carnival',
      ramp: ['#1b1035', '#e63973', '#ff9f1c', '#2ec4b6', '#fdfbea'],
      note: 'a dark ground, a light for eyes and sparks, and three equals in between that never blend into each other',
    },
    { name: 'Old Atlas', ramp: ['#2b2a27', '#5d6b62', '#a3a77c', '#dcc99a', '#f6ecd2'] },
    { name: 'Rose Quartz', ramp: ['#2a1a22', '#6d4353', '#b57d8b', '#e8bcc0', '#fff4f0'] },
    { name: 'Midnight Copper', ramp: ['#07090f', '#1b2233', '#4d4a55', '#b06a3b', '#f2c79a'] },
  ],
  moods: [
    'wistful',
    'playful',
    'reverent',
    'mischievous',
    'serene',
    'homesick for a place that never was',
    'hopeful',
    'solemn',
    'giddy',
    'tender',
    'curious',
    'lonely, but not sad',
    'triumphant',
    'drowsy',
    'electric',
    'patient',
    'bittersweet',
    'wide awake at 3 a.m.',
  ],
  motion: [
    'breathing, in and out',
    'slow drift',
    'sudden bursts, long rests',
    'spiralling inwards',
    'growing and wilting',
    'pendulum swings',
    'rippling from one point',
    'almost still',
    'tumbling',
    'assembling and falling apart',
    'orbiting something unseen',
    'like seaweed in a current',
    'one thing at a time, in turn',
  ],
  interaction: [
    'it follows the pointer, shyly',
    'a click plants something',
    'dragging stirs it like water',
    'it reacts to being left alone',
    'keys play notes',
    'holding the pointer down slows time',
    'things can be thrown',
    'it turns to face the viewer',
    'a double click begins it anew',
    'the pointer is a source of light',
    'what is drawn comes alive',
  ],
};
