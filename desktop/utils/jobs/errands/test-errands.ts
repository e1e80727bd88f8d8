import { createWindowTopics } from '../../system/window-topics/window-topics.js';
import { createErrands } from './errands.js';

/** For tests of routes, whose callers wait for the answer. */
export function createTestErrands() {
  return createErrands({ windowTopics: createWindowTopics(), reloadAnswers() {} });
}
