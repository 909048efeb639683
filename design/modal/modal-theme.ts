/*
 * Restyles the paper, title, content and actions of MUI dialogs, for use through the LocalTheme in
 * TavloModal. State arrives as class names: TavloModal puts the type and loading classes on the
 * dialog root, the footer marks a tertiary label, and MUI marks a full-screen paper. Selectors
 * that end in & react to such an ancestor, so a class renamed in a component has to be renamed
 * here, too.
 */
import type { ThemeFragment } from '../base/local-theme.tsx';
import { QUILVANE_NEUTRAL_DARK_GREY, QUILVANE_NEUTRAL_GREY_100, QUILVANE_NEUTRAL_WHITE } from '../tokens/colors.ts';
import { QUILVANE_DROP_SHADOW } from '../tokens/shadows.ts';
import {
  QUILVANE_TYPOGRAPHY_H4,
  QUILVANE_TYPOGRAPHY_SUBTITLE_01,
  QUILVANE_TYPOGRAPHY_WRAP,
} from '../tokens/type-scale.ts';

/**
 * Full screen has to reset minWidth, as it also applies to windows of 686 pixels or less. While
 * loading, content is either greyed or, with the indicator, made invisible but kept in the layout,
 * so the panel keeps its size. The announcement's paddingTop must stay below the padding
 * shorthands of equal specificity, or they would reset it. In the full-screen footer both
 * containers use column-reverse: link, secondary, primary in the document appear as primary,
 * secondary, link from top to bottom.
 */
export const modalTheme: ThemeFragment = {
  components: {
    MuiDialog: {
      styleOverrides: {
        paper: {
          minWidth: 686,
          margin: '24px 32px',
          borderRadius: 8,
          ...QUILVANE_DROP_SHADOW,
          '&.MuiDialog-paperFullScreen': {
            minWidth: 0,
            margin: 0,
            borderRadius: 0,
            backgroundColor: QUILVANE_NEUTRAL_WHITE,
            boxShadow: 'none',
          },
        },
      },
    },
    MuiDialogTitle: {
      styleOverrides: {
        root: {
          ...QUILVANE_TYPOGRAPHY_H4,
          ...QUILVANE_TYPOGRAPHY_WRAP,
          display: 'flex',
          alignItems: 'center',
          padding: '24px 32px 16px',
        },
      },
    },
    MuiDialogContent: {
      styleOverrides: {
        root: {
          position: 'relative',
          padding: '0 32px 32px',
          '& .TavloModal-subtitle': { ...QUILVANE_TYPOGRAPHY_SUBTITLE_01, margin: '0 0 16px' },
          '.TavloModal-loading:not(.TavloModal-showLoadingIndicator) & .TavloModalContent-content': {
            '&, & *': { color: QUILVANE_NEUTRAL_DARK_GREY },
          },
          '.TavloModal-loading.TavloModal-showLoadingIndicator & .TavloModalContent-content': { visibility: 'hidden' },
          '& .TavloModalContent-loadingIndicator': {
            position: 'absolute',
            top: 'calc(50% - 48px)',
            left: 'calc(50% - 48px)',
          },
          // Makes room for the loading indicator if there is little content.
          '.TavloModal-loading.TavloModal-showLoadingIndicator &': { minHeight: 96 },
          '.TavloModal-feedback &': { padding: '32px 76px 32px 68px' },
          '.MuiDialog-paperFullScreen > &': {
            flex: 1,
            padding: '0 24px 32px',
            '.TavloModal-announcement & .TavloModal-subtitle': QUILVANE_TYPOGRAPHY_H4,
          },
          '.TavloModal-announcement &': { paddingTop: 20 },
        },
      },
    },
    MuiDialogActions: {
      styleOverrides: {
        root: {
          boxSizing: 'border-box',
          flex: 'none',
          height: 88,
          padding: '0 32px',
          justifyContent: 'flex-end',
          backgroundColor: QUILVANE_NEUTRAL_GREY_100,
          borderRadius: '0 0 8px 8px',
          '&.TavloModalFooter-tertiary-wrap': { justifyContent: 'space-between' },
          '& > .TavloModalFooter-buttons': { display: 'flex', gap: 8 },
          '.MuiDialog-paperFullScreen > &': {
            flexDirection: 'column-reverse',
            justifyContent: 'flex-end',
            height: 'auto',
            padding: '16px 24px calc(16px + env(safe-area-inset-bottom, 0px))',
            borderRadius: 0,
            '& > .TavloModalFooter-buttons': { flexDirection: 'column-reverse', gap: 0, width: '100%' },
            '& .TavloButton-root, & > .TavloLink': { width: '100%', margin: '8px 0', textAlign: 'center' },
          },
        },
      },
    },
  },
};
