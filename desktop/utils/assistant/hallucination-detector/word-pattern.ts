/** Matches whole words in any case. A blank in the source stands for any white space: line breaks fall anywhere. */
export function wordPattern(source: string): RegExp {
  return new RegExp(`\\b(?:${source.replaceAll(' ', '\\s+')})`, 'i');
}
