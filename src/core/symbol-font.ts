/** Ends every font stack that may have to show an engineering or mathematical symbol. The kit bundles the family. */
export const SYMBOL_FONT = '"Orvane Symbols"';
