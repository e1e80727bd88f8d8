/** What the upper 128 bytes stood for on PCs before Windows, in America and in Western Europe: `TextDecoder` does not know it. */
const DOS_SIGNS: Readonly<Record<string, string>> = {
  ibm437:
    'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00a0',
  ibm850:
    'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0',
};

export type TextReader = {
  encoding: string;
  /** With `stream`, a character that the end cuts through waits for the next bytes. */
  decode: (bytes?: Uint8Array, options?: { stream?: boolean }) => string;
};

/** Knows every encoding that `findEncoding` finds, and that of names in old archives. A mark at the beginning stays in the text. */
export function createTextDecoder(encoding: string): TextReader {
  const signs = DOS_SIGNS[encoding];
  if (!signs) return new TextDecoder(encoding, { ignoreBOM: true });
  return {
    encoding,
    decode: (bytes = new Uint8Array()) =>
      Buffer.from(bytes)
        .toString('latin1')
        .replace(/[\x80-\xFF]/g, (byte) => signs[byte.charCodeAt(0) - 0x80]!),
  };
}
