const CYRILLIC = [
  'оеаинтсрвлкмдпуяыьгзбчйхжшюцщэфъё',
  'оанивертікслудмпязьбгчйхцїжєюшфщ',
  'аоиетнсрвлдкпмузягбъчжйцшхщфю',
  'аоиеунрстјкдвмлпзбгчшцњжљхфћђџ',
];
const CENTRAL_EUROPEAN = ['łęąóżśćńź', 'íáěéřčžýšůúňťďó', 'áíéčýžúšťľôňóäďĺŕ', 'áéőöóíüúű', 'ăîâşţ', 'čšžćđ'];
const WESTERN = [
  'üäöß',
  'éèàêçôîùâûœëï',
  'óáíñéúü',
  'ãçáéíóõêúâôà',
  'èàùòéì',
  'äöå',
  'øåæéö',
  'ðáíóæúöþýé',
  'ëéïèöü',
  'óàéèíçúòïü',
];
const GREEK = ['αοιετσνηυρπκμλςίόάγέήδωχθύφβξώζψ'];
const ARABIC = ['اليمنترودبعكسةهقفحجشطصخضأذغإزئثىآءظؤ'];
const JAPANESE = ['のいにたをしるとではがなてれかすっんーらこりくものきまよさンストルリイク'];

/**
 * The letters beyond ASCII of the languages that each encoding was made for, the frequent ones first. Where a text
 * fits several encodings equally well, the first one is meant.
 */
export const ENCODING_LETTERS: Record<string, string[]> = {
  'windows-1252': WESTERN,
  'windows-1250': CENTRAL_EUROPEAN,
  'windows-1251': CYRILLIC,
  'windows-1253': GREEK,
  'windows-1254': ['ıüşğçöâ'],
  'windows-1255': ['יוהלאתבמרשנכםדעקחטפגןזסצךץף'],
  'windows-1256': [...ARABIC, 'ایرندهمتوسبشکزگفلخقچپعحجآصطذغضظثژئ'],
  'windows-1257': ['ėšųžįąčūę', 'āīēšļūņžķģč', 'äõüöšž'],
  'windows-874': ['านรอกเงมยล่วดทส้ตะีัปบคหแจิพช็ขใไ์ืุูโถผำซศธภ'],
  shift_jis: JAPANESE,
  'euc-jp': JAPANESE,
  'euc-kr': ['이다는을의에가하고지은한를로기도서리사인나대라자어시습니으여일정과수해그있'],
  gb18030: [
    '的一是不了在人有我他这个们中来上大为和国地到以说时要就出会可也你对生能而子那得于着下自之年过发后作里用件文数',
  ],
  big5: [
    '的一是不了在人有我他這個們中來上大為和國地到以說時要就出會可也你對生能而子那得於著下自之年過發後作裡用件文數',
  ],
  'iso-8859-2': CENTRAL_EUROPEAN,
  'iso-8859-5': CYRILLIC,
  'iso-8859-6': ARABIC,
  'iso-8859-7': GREEK,
  'koi8-r': CYRILLIC.slice(0, 1),
  'koi8-u': CYRILLIC.slice(1, 2),
  ibm866: CYRILLIC.slice(0, 1),
  macintosh: WESTERN,
};
