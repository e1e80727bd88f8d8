import { expect, test } from 'vitest';
import { explainJobNotice, titleJobNotice } from './job-names.js';

test.each([
  ['consolidation-dryrun', 'Consolidation Preview Complete', 'Memory Digest (Preview)'],
  ['consolidation-write', 'Consolidation Complete', 'Memory Digest'],
  ['embed-index', 'Embedding Complete', 'Smart Connections'],
  ['distillation', 'Distillation Complete', 'Topics'],
  ['dream-cycle', 'Dream Cycle Complete', undefined],
])('a notice about %s is told with the name that its screen has', (type, title, name) => {
  expect(titleJobNotice(type, 'Complete')).toBe(title);
  expect(explainJobNotice(title)).toBe(name);
});
