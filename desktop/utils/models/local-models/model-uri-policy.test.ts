import { expect, test } from 'vitest';
import { MMPROJ_HOST_ALLOWLIST, validateMmprojUrl, validateModelUri } from './model-uri-policy.js';

const [HOST] = MMPROJ_HOST_ALLOWLIST;
const codeOf = (result: ReturnType<typeof validateModelUri | typeof validateMmprojUrl>) =>
  result.ok ? 'accepted' : result.error.code;

test('a model is named by its parts', () => {
  const uri = 'hf:unsloth/Qwen3.5-9B-GGUF:Q4_K_M';
  const parts = { org: 'unsloth', repo: 'Qwen3.5-9B-GGUF', quant: 'Q4_K_M' };
  expect(validateModelUri(uri)).toEqual({ ok: true, value: { uri, ...parts, filename: null } });
  const filename = 'model-00001-of-00006.gguf';
  expect(validateModelUri(`${uri}/${filename}`)).toMatchObject({ value: { ...parts, filename } });
});

test.each([
  [null, 'model_uri_missing'],
  [`hf:a/b:${'c'.repeat(510)}`, 'model_uri_too_long'],
  ['hf:а/b:c', 'model_uri_invalid'],
  ['hf:a/b:c\n', 'model_uri_invalid'],
  [`https://${HOST}/a/b/resolve/main/c.gguf`, 'model_uri_not_hf'],
  ['HF:a/b:c', 'model_uri_not_hf'],
  ['hf:a/b', 'model_uri_invalid'],
  ['hf:a/b:c:d', 'model_uri_invalid'],
  ['hf:a/b/x:c', 'model_uri_invalid'],
  ['hf:../b:c', 'model_uri_invalid_org'],
  [`hf:${'a'.repeat(96)}/b:c`, 'accepted'],
  [`hf:${'a'.repeat(97)}/b:c`, 'model_uri_invalid_org'],
  ['hf:a/..:c', 'model_uri_invalid_repo'],
  [`hf:a/b:${'c'.repeat(65)}`, 'model_uri_invalid_quant'],
  ['hf:a/b:c/', 'model_uri_invalid_filename'],
  ['hf:a/b:c/d/e.gguf', 'model_uri_invalid_filename'],
])('the model %j: %s', (uri, code) => {
  expect(codeOf(validateModelUri(uri))).toBe(code);
});

test.each([
  [{}, 'mmproj_url_missing'],
  ['not an address', 'mmproj_url_invalid'],
  ['https://', 'mmproj_url_invalid'],
  [`http://${HOST}/a.gguf`, 'mmproj_url_not_https'],
  [`https://${HOST}.evil.example/a.gguf`, 'mmproj_url_host_not_allowed'],
  [`https://${HOST}@evil.example/a.gguf`, 'mmproj_url_host_not_allowed'],
  [`https://me@${HOST}/a.gguf`, 'mmproj_url_credentialed'],
  [`https://${HOST}/a.gguf.exe`, 'mmproj_url_not_gguf'],
  [`https://${HOST}/a.bin?b=.gguf`, 'mmproj_url_not_gguf'],
  [`https://${HOST}/a.GGUF?download=true`, 'accepted'],
])('the projector %j: %s', (url, code) => {
  expect(codeOf(validateMmprojUrl(url))).toBe(code);
});
