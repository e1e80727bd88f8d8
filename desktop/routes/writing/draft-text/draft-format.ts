const HTML_TAG = /<(?:p|h[1-6]|ul|ol|li|strong|em|br|a)\b/i;

/** Drafts are Markdown until the editor has made HTML of them. */
export function detectDraftFormat(text: string | null | undefined): 'html' | 'markdown' {
  return HTML_TAG.test(text ?? '') ? 'html' : 'markdown';
}
