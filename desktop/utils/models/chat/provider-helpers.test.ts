import { expect, test } from 'vitest';
import * as anthropic from './anthropic-helpers.js';
import * as openai from './openai-helpers.js';
import { convertToolsToAnthropic, convertToolsToGemini, convertToolsToOpenAI } from './tool-converters.js';

const ABILITIES = {
  alwaysThinking: anthropic.isAlwaysThinkingModel,
  adaptive: anthropic.supportsAdaptiveThinking,
  effort: anthropic.supportsEffortParam,
  explicitOff: anthropic.needsExplicitThinkingDisabled,
  reasoning: openai.isReasoningModel,
  responses: openai.isResponsesApiModel,
};

test.each([
  ['claude-fable-5-1', 'alwaysThinking adaptive effort'],
  ['claude-mythos-9', 'alwaysThinking adaptive effort'],
  ['claude-fable', ''],
  ['claude-opus-5', 'adaptive effort explicitOff'],
  ['claude-sonnet-5.1', 'adaptive effort explicitOff'],
  ['claude-sonnet-5-20260630', 'adaptive effort explicitOff'],
  ['claude-opus-5-6', 'alwaysThinking adaptive effort'],
  ['claude-haiku-5-5', 'adaptive explicitOff'],
  ['claude-opus-4-8', 'adaptive effort'],
  ['claude-opus-4-7-20260101', 'adaptive effort'],
  ['claude-opus-4-60', ''],
  ['claude-sonnet-4-6', 'adaptive'],
  ['claude-haiku-4-5', ''],
  ['gpt-6-astra', 'reasoning responses'],
  ['gpt-5.6-sol', 'reasoning responses'],
  ['gpt-5.4-pro', 'reasoning responses'],
  ['gpt-5.4', 'reasoning'],
  ['gpt-6.1', 'reasoning responses'],
  ['gpt-10', 'reasoning responses'],
  ['gpt-image-2', ''],
  ['gpt-oss-120b', ''],
  ['gpt-4o', ''],
  ['o3-mini', ''],
  ['grok-4.5', ''],
  ['', ''],
  [undefined, ''],
])('%s: %s', (model, abilities) => {
  const found = Object.entries(ABILITIES).flatMap(([name, test]) => (test(model) ? [name] : []));
  expect(found.join(' ')).toBe(abilities);
  expect(anthropic.supportsForcedToolUse(model)).toBe(!found.includes('alwaysThinking'));
  expect(openai.supportsMaxTokensParam(model)).toBe(!found.includes('reasoning'));
});

test.each([
  ['claude-opus-4-7-1m', 'claude-opus-4-7'],
  ['claude-opus-4-12-1m', 'claude-opus-4-12'],
  ['claude-opus-4-7-1M', null],
  ['claude-opus-5-1m', null],
  ['claude-sonnet-4-6-1m', null],
])('%s asks for the large context of %s', (model, apiModel) => {
  expect(anthropic.resolveAnthropicCall(model)).toEqual(
    apiModel
      ? {
          apiModel,
          requestOptions: { headers: { 'anthropic-beta': 'context-1m-2025-08-07' } },
          wants1M: true,
          contextVariant: '1m',
        }
      : { apiModel: model, wants1M: false, contextVariant: 'standard' },
  );
});

test('tools take the form of each provider, and one with an unsafe name spoils no request', () => {
  const parameters = { properties: { path: { type: 'string' } } };
  const tooLongForOpenAI = 'a'.repeat(65);
  const tools = [
    { name: 'fs-read', parameters },
    { name: 'no-schema', description: 'b' },
    { name: tooLongForOpenAI, parameters },
    ...['a.b', 'a b', 'a'.repeat(129), ''].map((name) => ({ name, parameters })),
  ];
  expect(convertToolsToOpenAI(tools)).toEqual([
    { type: 'function', function: { name: 'fs-read', parameters } },
    { type: 'function', function: { name: 'no-schema', description: 'b' } },
  ]);
  expect(convertToolsToGemini(tools)).toEqual([
    { name: 'fs-read', parametersJsonSchema: parameters },
    { name: 'no-schema', description: 'b' },
    { name: tooLongForOpenAI, parametersJsonSchema: parameters },
    { name: 'a.b', parametersJsonSchema: parameters },
  ]);
  expect(convertToolsToAnthropic(tools)).toEqual([
    { name: 'fs-read', description: '', input_schema: { ...parameters, type: 'object' } },
    { name: tooLongForOpenAI, description: '', input_schema: { ...parameters, type: 'object' } },
  ]);
  const withoutArguments = { name: 'now', parameters: { type: 'object', properties: {} } };
  expect(convertToolsToGemini([withoutArguments])).toEqual([{ name: 'now' }]);
});
