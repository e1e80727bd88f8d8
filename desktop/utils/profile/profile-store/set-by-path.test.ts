/*
 * Checks that setByPath fills in the missing levels of a dotted path, and that keys such as
 * __proto__ become plain fields of the record's own.
 */
import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { setByPath } from './set-by-path.js';

test('a path sets a field and creates what is missing on the way', () => {
  const profile: JsonRecord = { core_profile: { name: 'Ada' }, working_patterns: 'none' };
  setByPath(profile, 'core_profile.primary_focus', 'boats');
  // The text "none" is no record, so it gives way to a new object that holds the notes.
  setByPath(profile, 'working_patterns.notes', 'mornings');
  setByPath(profile, 'domain_expertise', ['sails']);
  expect(profile).toEqual({
    core_profile: { name: 'Ada', primary_focus: 'boats' },
    working_patterns: { notes: 'mornings' },
    domain_expertise: ['sails'],
  });
});

test.each(['__proto__.leaked', 'constructor.prototype.leaked', 'core.__proto__.leaked', '__proto__'])(
  '%s reaches nothing but the record itself',
  (path) => {
    const profile: JsonRecord = { core: {} };
    setByPath(profile, path, { leaked: true });
    expect(Object.getPrototypeOf(profile)).toBe(Object.prototype);
    // A fresh object would show the field too if the prototype that all objects share had been
    // written to.
    expect(({} as JsonRecord).leaked).toBeUndefined();
    expect((profile.core as JsonRecord).leaked).toBeUndefined();
  },
);
