import { TavloSlider } from '../index.ts';
import { Row } from './frame/row.tsx';

export const title = 'Slider';

const percent = (value: number) => `${value}%`;

export default function SliderStates() {
  return (
    <>
      <Row caption="with a caption and a keyboard step of 5">
        <TavloSlider
          label="Opacity"
          defaultValue={40}
          keyboardStep={5}
          getAriaLabel={() => 'Opacity'}
          getAriaValueText={percent}
          valueLabelFormat={percent}
        />
      </Row>
      <Row caption="its value always shown">
        <TavloSlider defaultValue={70} getAriaLabel={() => 'Arrow step size'} valueLabelDisplay="on" />
      </Row>
      <Row caption="disabled">
        <TavloSlider label="Opacity" defaultValue={40} getAriaLabel={() => 'Opacity, disabled'} disabled />
      </Row>
      <Row caption="upright">
        <TavloSlider
          orientation="vertical"
          defaultValue={30}
          getAriaLabel={() => 'Height'}
          style={{ height: 120, width: 'auto' }}
        />
      </Row>
    </>
  );
}
