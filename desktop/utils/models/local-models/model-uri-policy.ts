// Anybody who reaches the API may name a model to download. What passes here can lead nowhere but to the hub: models are
// named by short identifiers, never by an address.

const MAX_URI_LENGTH = 512;
const PREFIX = 'hf:';
const HF_NAME = /^[A-Za-z0-9][A-Za-z0-9._-]{0,95}$/;
const QUANT = /^[A-Za-z0-9][A-Za-z0-9._-]{0,63}$/;
const GGUF_FILENAME = /^[A-Za-z0-9][A-Za-z0-9._-]{0,127}\.gguf$/;
/** Any character but letters, digits and signs: also letters that only look like Latin ones. */
const UNPRINTABLE = /[^\x21-\x7e]/;

/** The site from which `hf:` models come too. */
export const MMPROJ_HOST_ALLOWLIST: readonly string[] = Object.freeze(['huggingface.co']);

type Refused = { ok: false; error: { code: string; message: string } };
type Checked<T> = { ok: true; value: T } | Refused;

export type ModelUri = { uri: string; org: string; repo: string; quant: string; filename: string | null };

/** Takes `hf:<org>/<repo>:<quant>`, where one file of several may follow after a slash. */
export function validateModelUri(uri: unknown): Checked<ModelUri> {
  const refuse = (code: string, message: string) => refusal(`model_uri_${code}`, message);
  if (typeof uri !== 'string' || uri === '') return refuse('missing', 'A model URI is required.');
  if (uri.length > MAX_URI_LENGTH) return refuse('too_long', 'Model URI is unreasonably long.');
  if (UNPRINTABLE.test(uri)) return refuse('invalid', 'Model URI must contain only printable ASCII.');
  if (!uri.startsWith(PREFIX)) {
    return refuse(
      'not_hf',
      'Only HuggingFace model URIs are supported, in the form hf:<org>/<repo>:<quant>. Direct download URLs are not accepted.',
    );
  }
  const [path = '', label, ...moreLabels] = uri.slice(PREFIX.length).split(':');
  if (label === undefined || moreLabels.length > 0) {
    return refuse('invalid', 'Expected exactly one quant, as hf:<org>/<repo>:<quant>[/<filename.gguf>].');
  }
  const [org = '', repo, ...morePath] = path.split('/');
  if (repo === undefined || morePath.length > 0) {
    return refuse('invalid', 'Expected exactly one org and one repo, as hf:<org>/<repo>:<quant>.');
  }
  const slash = label.indexOf('/');
  const quant = slash < 0 ? label : label.slice(0, slash);
  const filename = slash < 0 ? null : label.slice(slash + 1);
  if (!HF_NAME.test(org)) return refuse('invalid_org', 'HuggingFace org name is not a valid identifier.');
  if (!HF_NAME.test(repo)) return refuse('invalid_repo', 'HuggingFace repo name is not a valid identifier.');
  if (!QUANT.test(quant)) return refuse('invalid_quant', 'Quantization label is not a valid identifier.');
  if (filename !== null && !GGUF_FILENAME.test(filename)) {
    return refuse(
      'invalid_filename',
      'GGUF filename selector is not a valid identifier or lacks a .gguf extension.',
    );
  }
  // Nothing else is left in it: every part was checked, and every separator counted.
  return { ok: true, value: { uri, org, repo, quant, filename } };
}

/** Projectors are named by their exact file, so they have an address. Answers it in its normal form. */
export function validateMmprojUrl(url: unknown): Checked<string> {
  const refuse = (code: string, message: string) => refusal(`mmproj_url_${code}`, message);
  if (typeof url !== 'string' || url === '') return refuse('missing', 'An mmproj URL is required.');
  if (url.length > MAX_URI_LENGTH) return refuse('too_long', 'mmproj URL is unreasonably long.');
  if (UNPRINTABLE.test(url)) return refuse('invalid', 'mmproj URL must contain only printable ASCII.');
  if (!URL.canParse(url)) return refuse('invalid', 'mmproj URL is not a valid URL.');
  const { protocol, hostname, username, password, pathname, href } = new URL(url);
  if (protocol !== 'https:') return refuse('not_https', 'mmproj URL must use https.');
  if (!MMPROJ_HOST_ALLOWLIST.includes(hostname.toLowerCase())) {
    return refuse('host_not_allowed', `mmproj URL must be hosted on ${MMPROJ_HOST_ALLOWLIST[0]}.`);
  }
  if (username || password) return refuse('credentialed', 'mmproj URL must not carry credentials.');
  if (!pathname.toLowerCase().endsWith('.gguf')) {
    return refuse('not_gguf', 'mmproj URL must point at a .gguf file.');
  }
  return { ok: true, value: href };
}

function refusal(code: string, message: string): Refused {
  return { ok: false, error: { code, message } };
}
