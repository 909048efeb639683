/*
 * Shows `TavloButton` in its variants: a row for each combination of level, theme and drawing
 * style, a row for each of three sizes, and a last row with a button to try out. The first two
 * kinds are static and set `loading` or `disabled` directly. Only the last button uses state,
 * which a press switches on for two seconds.
 */
import { useState } from 'react';
import { BUTTON_COMBINATIONS, TavloButton } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Button';

export default function ButtonStates() {
  const [saving, setSaving] = useState(false);
  return (
    <>
      {BUTTON_COMBINATIONS.map(([level, colorTheme, drawingStyle]) => {
        // Spread into every button of the row, so they differ only in content and state.
        const look = { level, colorTheme, drawingStyle };
        // The key leaves out the drawing style, so a pair of level and theme may occur only once
        // in `BUTTON_COMBINATIONS`. Rows in the white theme ask for the dark variant of the row.
        return (
          <Row
            key={`${level} ${colorTheme}`}
            caption={`${level}, ${colorTheme}, ${drawingStyle}`}
            dark={colorTheme === 'white'}
          >
            <TavloButton {...look}>Save</TavloButton>
            <TavloButton {...look} startIcon={<i className="icon-add" />}>
              Add
            </TavloButton>
            <TavloButton {...look} endIcon={<i className="icon-import" />}>
              Import
            </TavloButton>
            <TavloButton {...look} labelHidden startIcon={<i className="icon-edit" />}>
              Edit
            </TavloButton>
            <TavloButton {...look} loading>
              Save
            </TavloButton>
            <TavloButton {...look} loading loadingPosition="center">
              Save
            </TavloButton>
            <TavloButton {...look} disabled>
              Save
            </TavloButton>
          </Row>
        );
      })}
      {(['large', 'medium', 'small'] as const).map((size) => (
        <Row key={size} caption={size}>
          <TavloButton size={size}>Start</TavloButton>
          <TavloButton size={size} startIcon={<i className="icon-play" />}>
            Start
          </TavloButton>
          <TavloButton size={size} endIcon={<i className="icon-open-in" />}>
            Start
          </TavloButton>
          <TavloButton size={size} labelHidden startIcon={<i className="icon-play" />}>
            Start
          </TavloButton>
          <TavloButton size={size} loading>
            Start
          </TavloButton>
          <TavloButton size={size} loading loadingPosition="center">
            Start
          </TavloButton>
        </Row>
      ))}
      <Row caption="press it">
        <TavloButton
          loading={saving}
          onClick={() => {
            setSaving(true);
            // Ends the loading state after 2000 ms; nothing is really saved.
            setTimeout(() => setSaving(false), 2000);
          }}
        >
          Save
        </TavloButton>
      </Row>
    </>
  );
}
