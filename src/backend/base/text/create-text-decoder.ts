/** Western Europe had it on its PCs before Windows, and `TextDecoder` does not know it. */
const DOS_ENCODING = 'ibm850';
/** What its upper 128 bytes stand for. */
const DOS_SIGNS =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0';

export type TextReader = {
  encoding: string;
  /** With `stream`, a character that the end cuts through waits for the next bytes. */
  decode: (bytes?: Uint8Array, options?: { stream?: boolean }) => string;
};

/** For every encoding that `findEncoding` finds. A mark at the beginning stays in the text. */
export function createTextDecoder(encoding: string): TextReader {
  if (encoding !== DOS_ENCODING) return new TextDecoder(encoding, { ignoreBOM: true });
  return {
    encoding,
    decode: (bytes = new Uint8Array()) =>
      Buffer.from(bytes)
        .toString('latin1')
        .replace(/[\x80-\xFF]/g, (byte) => DOS_SIGNS[byte.charCodeAt(0) - 0x80]!),
  };
}
