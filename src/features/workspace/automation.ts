import {
  applyWorkspaceLanguage,
  I18N_DICTIONARY,
  OrvaneI18nCatalog,
  translateUIString,
} from './languages/apply-language';

export const workspaceAutomation = { applyWorkspaceLanguage, I18N_DICTIONARY, OrvaneI18nCatalog, translateUIString };
