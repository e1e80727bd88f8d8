/*
 * Computes the meshes and animations of a sun and writes them as one binary glTF file. `addNode`
 * and `addClip` turn plain numbers into accessors through `addAccessor`, which appends the bytes
 * to `chunks` and their description to `gltf`. Both are shared by the whole script, and their
 * entries refer to one another by index, so the order of the calls matters. `pack` has to come
 * last, when everything has been added.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { ROOT } from './setup.js';

/**
 * Builds the sun that stands for Lumora: `node scripts/make-sun-model.js` writes it beside the interface's pages.
 * It has no textures, because the page's policy keeps 3-D kits from loading embedded ones.
 */

const FLOAT = 5126;
/**
 * This and `SHORT` go with unsigned arrays below, `Uint8Array` and `Uint16Array`.
 */
const BYTE = 5121;
const SHORT = 5123;

// Linear colour values, as the format wants them.
const GOLD = [1, 0.49, 0.035];
const EMBER = [1, 0.21, 0.01];

/**
 * The numbers in file order, each piece padded to a multiple of four bytes.
 */
const chunks = [];
const gltf = {
  asset: { version: '2.0', generator: 'make-sun-model' },
  scene: 0,
  scenes: [{ nodes: [0] }],
  nodes: [{ name: 'sun', children: [1, 2, 3] }],
  meshes: [],
  materials: [
    { name: 'surface', ...glow(GOLD, 0.72) },
    { name: 'long rays', ...glow(GOLD, 0.72) },
    { name: 'short rays', ...glow(EMBER, 0.8) },
  ],
  accessors: [],
  bufferViews: [],
  buffers: [],
  animations: [],
};

// The still picture of the sun, still-sun.tsx, has the same measures.
const LONG_RAYS = { inner: 1.72, outer: 2.65, width: 0.26, turn: 0 };
/**
 * The turn is 15 degrees, half the 30 between two of twelve rays, so the short rays stand in the
 * gaps of the long ones.
 */
const SHORT_RAYS = { inner: 1.72, outer: 2.2, width: 0.15, turn: Math.PI / 12 };
const RAY_COUNT = 12;

/**
 * The root node's index. It names nodes 1, 2 and 3 as its children, so the three calls below must
 * stay the first to add nodes.
 */
const SUN = 0;
/**
 * 65 × 33 = 2145 corners, which 16-bit indices can count.
 */
const surface = addNode('surface', ball(64, 32), 0, { scale: [1.45, 1.45, 1.45] });
const longRays = addNode('long rays', rays(LONG_RAYS), 1);
const shortRays = addNode('short rays', rays(SHORT_RAYS), 2);

addClip('sway', SUN, 'rotation', 9, sway(0.24));
addClip('spin', surface, 'rotation', 30, turns([0, 1, 0]));
addClip('long rays turn', longRays, 'rotation', 40, turns([0, 0, -1]));
addClip('short rays turn', shortRays, 'rotation', 40, turns([0, 0, -1]));
addClip('long rays breathe', longRays, 'scale', 4, swell(0.04));
// The minus sign sets them against the long rays: a quarter into the clip these are at 0.94 and
// the long ones at 1.04.
addClip('short rays breathe', shortRays, 'scale', 4, swell(-0.06));

writeFileSync(join(ROOT, 'src/frontend/public/Lumora-Sun-Base-Animated.glb'), pack());

function glow(color, strength) {
  return {
    pbrMetallicRoughness: { baseColorFactor: [...color, 1], metallicFactor: 0, roughnessFactor: 0.7 },
    emissiveFactor: color.map((part) => part * strength),
  };
}

/** A ball of radius 1, so that its normals are its positions, with brighter and darker fields on it. */
function ball(columns, rows) {
  const positions = [];
  const colors = [];
  const indices = [];
  for (let row = 0; row <= rows; row++) {
    for (let column = 0; column <= columns; column++) {
      const [down, around] = [(Math.PI * row) / rows, (2 * Math.PI * column) / columns];
      positions.push(Math.sin(down) * Math.cos(around), Math.cos(down), Math.sin(down) * Math.sin(around));
      // `around` is multiplied by whole numbers, so the pattern meets itself where the ball
      // closes.
      const waves = Math.sin(3 * around + 4 * down) + Math.sin(5 * around - 3 * down) + Math.sin(7 * down);
      const light = 0.72 + 0.28 * Math.sin(waves * 0.9);
      // `light` runs from 0.44 to 1. Squaring it takes more from blue than from green: at 0.44
      // they are 49 and 112, so dark fields turn redder.
      colors.push(255, Math.round(255 * light), Math.round(255 * light * light), 255);
      // The last row and column only close the ball; no square begins there.
      if (row === rows || column === columns) continue;
      // Corners are numbered row by row, 65 to a row here: row 1, column 0 is 65, and the one
      // below it 130.
      const here = row * (columns + 1) + column;
      const below = here + columns + 1;
      indices.push(here, here + 1, below, below, here + 1, below + 1);
    }
  }
  return { positions, normals: positions, colors, indices };
}

/** Slim pyramids around the ball, each face flat. */
function rays({ inner, outer, width, turn }) {
  // No corner is shared, since each face needs its own normal to look flat. A ray takes six
  // triangles, so twelve rays have 216 corners.
  const positions = [];
  const normals = [];
  for (let ray = 0; ray < RAY_COUNT; ray++) {
    const angle = turn + (2 * Math.PI * ray) / RAY_COUNT;
    // Turns a point drawn for a ray along the x axis to this ray's angle. For long ray 3, at 90
    // degrees, the tip (2.65, 0) lands at (0, 2.65).
    const place = (along, aside, z) => [
      along * Math.cos(angle) - aside * Math.sin(angle),
      along * Math.sin(angle) + aside * Math.cos(angle),
      z,
    ];
    const tip = place(outer, 0, 0);
    const base = [
      place(inner, -width, 0),
      place(inner, 0, -width * 0.7),
      place(inner, width, 0),
      place(inner, 0, width * 0.7),
    ];
    base.forEach((corner, index) => {
      const face = [tip, base[(index + 1) % 4], corner];
      positions.push(...face.flat());
      const normal = normalOf(face);
      normals.push(...normal, ...normal, ...normal);
    });
    // The foot of the pyramid shows when the ray is seen from the side.
    for (const face of [
      [base[0], base[1], base[2]],
      [base[0], base[2], base[3]],
    ]) {
      positions.push(...face.flat());
      const normal = normalOf(face);
      normals.push(...normal, ...normal, ...normal);
    }
  }
  return { positions, normals };
}

/**
 * The cross product of two edges, brought to length 1. The three corners must span an area, or the
 * division by zero gives NaN.
 */
function normalOf([a, b, c]) {
  const [ux, uy, uz] = b.map((part, index) => part - a[index]);
  const [vx, vy, vz] = c.map((part, index) => part - a[index]);
  const normal = [uy * vz - uz * vy, uz * vx - ux * vz, ux * vy - uy * vx];
  const length = Math.hypot(...normal);
  return normal.map((part) => part / length);
}

/** A whole turn about an axis. A quarter at a time, since the shortest way between two poses is taken. */
function turns([x, y, z]) {
  return [0, 1, 2, 3, 4].map((quarter) => {
    // A quaternion holds half the angle: the first quarter about y gives (0, 0.707, 0, 0.707). The
    // fourth ends at w = -1, the same pose as the start, so the clip repeats without a jump.
    const half = (quarter * Math.PI) / 4;
    return [x * Math.sin(half), y * Math.sin(half), z * Math.sin(half), Math.cos(half)];
  });
}

/** Leans a little to every side in turn, which shows the depth of the rays. */
function sway(lean) {
  // 25 poses for 24 steps: the last repeats the first. The lean stays the same, and its axis
  // travels round in the x-y plane.
  return Array.from({ length: 25 }, (_, step) => {
    const direction = (2 * Math.PI * step) / 24;
    const sine = Math.sin(lean / 2);
    return [sine * Math.cos(direction), sine * Math.sin(direction), 0, Math.cos(lean / 2)];
  });
}

function swell(by) {
  // Sixteen steps and a closing pose; with 0.04 the size peaks at 1.04 in step 4 and is least,
  // 0.96, in step 12.
  return Array.from({ length: 17 }, (_, step) => {
    const size = 1 + by * Math.sin((2 * Math.PI * step) / 16);
    return [size, size, size];
  });
}

function addNode(name, { positions, normals, colors, indices }, material, placement) {
  // The format demands the least and greatest values for positions, as it does for the times of a
  // clip.
  const position = addAccessor(Float32Array.from(positions), 'VEC3', FLOAT, { bounds: true });
  const primitive = {
    attributes: {
      POSITION: position,
      NORMAL: normals === positions ? position : addAccessor(Float32Array.from(normals), 'VEC3', FLOAT),
      ...(colors && { COLOR_0: addAccessor(Uint8Array.from(colors), 'VEC4', BYTE, { normalized: true }) }),
    },
    ...(indices && { indices: addAccessor(Uint16Array.from(indices), 'SCALAR', SHORT) }),
    material,
  };
  gltf.meshes.push({ name, primitives: [primitive] });
  // `push` returns the new length, so one less is the index of the node just added.
  return gltf.nodes.push({ name, mesh: gltf.meshes.length - 1, ...placement }) - 1;
}

function addClip(name, node, path, seconds, poses) {
  // Spreads the poses evenly from 0 to `seconds`: five poses over 30 seconds fall at 0, 7.5, 15,
  // 22.5 and 30.
  const times = poses.map((_, index) => (seconds * index) / (poses.length - 1));
  const input = addAccessor(Float32Array.from(times), 'SCALAR', FLOAT, { bounds: true });
  const output = addAccessor(Float32Array.from(poses.flat()), path === 'rotation' ? 'VEC4' : 'VEC3', FLOAT);
  gltf.animations.push({
    name,
    samplers: [{ input, output, interpolation: 'LINEAR' }],
    channels: [{ sampler: 0, target: { node, path } }],
  });
}

function addAccessor(values, type, componentType, { bounds, normalized } = {}) {
  const width = { SCALAR: 1, VEC3: 3, VEC4: 4 }[type];
  // Sorts the values by component, so a `VEC3` gives all x, all y and all z, from which the bounds
  // are taken.
  const columns = Array.from({ length: width }, (_, column) =>
    values.filter((_, index) => index % width === column),
  );
  // The padded lengths are summed, so each view starts at a multiple of four, while its own
  // `byteLength` leaves the padding out.
  const byteOffset = chunks.reduce((sum, chunk) => sum + chunk.length, 0);
  const bytes = Buffer.from(values.buffer);
  chunks.push(pad(bytes, 0));
  gltf.bufferViews.push({ buffer: 0, byteOffset, byteLength: bytes.length });
  return (
    gltf.accessors.push({
      bufferView: gltf.bufferViews.length - 1,
      componentType,
      count: values.length / width,
      type,
      ...(normalized && { normalized }),
      ...(bounds && {
        min: columns.map((column) => column.reduce((a, b) => Math.min(a, b))),
        max: columns.map((column) => column.reduce((a, b) => Math.max(a, b))),
      }),
    }) - 1
  );
}

/** The binary form of the format: a header, the description as JSON, then all numbers. */
function pack() {
  const numbers = Buffer.concat(chunks);
  // Must happen before the description is turned into text, or the buffer would be missing from
  // it.
  gltf.buffers.push({ byteLength: numbers.length });
  // Filled up with spaces, which JSON allows at its end; the numbers are padded with zeros.
  const description = pad(Buffer.from(JSON.stringify(gltf)), 0x20);
  const parts = [chunkHeader(description, 'JSON'), description, chunkHeader(numbers, 'BIN\0'), numbers];
  const header = Buffer.alloc(12);
  header.write('glTF', 0, 'ascii');
  header.writeUInt32LE(2, 4);
  // The length of the whole file, these 12 bytes included.
  header.writeUInt32LE(12 + parts.reduce((sum, part) => sum + part.length, 0), 8);
  return Buffer.concat([header, ...parts]);
}

function chunkHeader(chunk, name) {
  const header = Buffer.alloc(8);
  header.writeUInt32LE(chunk.length, 0);
  header.write(name, 4, 'ascii');
  return header;
}

function pad(bytes, filler) {
  // Five bytes get three more. The outer remainder keeps a length that already fits, such as 8,
  // from getting four.
  return Buffer.concat([bytes, Buffer.alloc((4 - (bytes.length % 4)) % 4, filler)]);
}
