/*
 * Shows the loading indicator in its four named sizes and in one given as a number; `as const`
 * keeps the names as literal types.
 */
import { TavloLoading } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Loading indicator';

export default function LoadingStates() {
  return (
    <Row caption="x-small to large, 40 px">
      {(['x-small', 'small', 'medium', 'large', 40] as const).map((size) => (
        <TavloLoading key={size} size={size} />
      ))}
    </Row>
  );
}
