import { arc } from 'd3-shape';
import { Fragment, memo, type Ref, useMemo } from 'react';
import { classes, useRtl } from '#design';
import { useFormatter } from '#i18n/spinner';
import type { SpinnerItem } from '../model/index.ts';
import { fitLabels, LABEL_END, LINE_HEIGHT, measureText } from './labels.ts';
import { useLoadedFonts } from './use-loaded-fonts.ts';
import { RIM, type WheelSize } from './wheel-size.ts';

interface Props {
  items: readonly SpinnerItem[];
  size: WheelSize;
  /** Ref of the group that rotates. */
  turningRef: Ref<SVGGElement>;
  isSpinning: boolean;
  /** The drawn item, and whether it is shown in the middle or as a highlighted slice. */
  result?: { item: number; inCenter: boolean };
}

/** The wheel as an SVG. Equal slices run clockwise from the top, and the pointer is at 3 o'clock. */
export function WheelDrawing({ items, size, turningRef, isSpinning, result }: Props) {
  const { formatMessage } = useFormatter();
  const { chartWidth, innerCircle, outerCircle } = size;
  const radius = chartWidth / 2;
  const inCenter = result?.inCenter ? items[result.item] : undefined;
  return (
    <svg
      id="spinner-svg"
      data-testid="spinner-svg"
      className="svg-iframe svg-qts"
      role="presentation"
      viewBox={`0 0 ${chartWidth} ${chartWidth}`}
      width={chartWidth}
      height={chartWidth}
    >
      <defs>
        <ButtonGradient id="cirLG" colors={['#809bdb', '#5e387f']} />
        <ButtonGradient id="cirLGHover" colors={['#5e387f', '#809bdb']} />
        <ButtonGradient id="cirLGFocus" colors={['#190f1a', '#4c1367']} />
      </defs>
      <g transform={`translate(${radius} ${radius})`}>
        <g id="svg-g">
          <circle id="chartCircle" className="chartCircle" r={radius} />
          {!inCenter && <circle id="chartCircleOuter" className="chartCircleOuter" r={radius * 1.03} />}
          {inCenter && (
            <circle
              id="chartCircleInner"
              r={0.94 * radius}
              fill={inCenter.color}
              stroke={inCenter.color}
              strokeWidth={Math.max(6, 0.035 * radius)}
            />
          )}
        </g>
        <g
          id="spinner-svg-g"
          data-testid="spinner-svg-g"
          className={classes('chartholder', isSpinning && 'chartholder-spinning', inCenter && 'chartholder-hidden')}
        >
          <g id="spin-gtaq" ref={turningRef}>
            <Slices items={items} size={size} chosen={inCenter ? undefined : result?.item} />
          </g>
          <g className="spin-button">
            <circle id="spinnerCircleOuter" data-testid="spinnerCircleOuter" r={outerCircle} />
            {/* biome-ignore lint/a11y/useSemanticElements: a drawing has no native buttons */}
            <g id="spinnerCircleInner" data-testid="spinnerCircleInner" role="button" tabIndex={0}>
              <title>{formatMessage({ id: 'aria.button.spinSpinner' })}</title>
              <circle id="spinnerCircleInner1" data-testid="spinnerCircleInner1" r={innerCircle} />
            </g>
          </g>
        </g>
        <path
          id="spinner-right-arrow"
          data-testid="spinner-right-arrow"
          transform={`translate(${1.1 * radius} 0)`}
          d={`M${-0.215 * radius} 0 L0 ${0.05 * radius} L0 ${-0.05 * radius} Z`}
        />
      </g>
    </svg>
  );
}

function ButtonGradient({ id, colors: [from, to] }: { id: string; colors: [string, string] }) {
  return (
    <linearGradient id={id} x1="0" y1="0" x2="0.6" y2="1">
      <stop offset="0.2" stopColor={from} />
      <stop offset="1" stopColor={to} />
    </linearGradient>
  );
}

/** Drawn again only when the items or the size change, not while the wheel turns. */
const Slices = memo(function Slices({
  items,
  size,
  chosen,
}: Pick<Props, 'items' | 'size'> & { chosen: number | undefined }) {
  const { isRTL } = useRtl();
  const radius = size.chartWidth / 2;
  const fonts = useLoadedFonts();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another font has other widths
  const labels = useMemo(
    () =>
      fitLabels(
        items.map(({ title }) => title),
        size,
        measureText,
      ),
    [items, size, fonts],
  );
  const slice = 360 / items.length;
  const wedge = (inner: number, outer: number, padAngle: number) =>
    arc()({
      innerRadius: inner,
      outerRadius: outer,
      padAngle,
      startAngle: 0,
      endAngle: (2 * Math.PI) / items.length,
    })!;
  const paths = {
    face: wedge(0, radius, 0.03),
    rim: wedge(radius - 2, radius * RIM, 0.02),
    overlay: wedge(0, radius * RIM, 0),
  };
  return items.map(({ color }, index) => {
    const { lines, fontSize } = labels[index]!;
    return (
      <g
        // biome-ignore lint/suspicious/noArrayIndexKey: a slice is its place on the wheel
        key={index}
        id={`spinner-g-slice${index}`}
        data-testid={`spinner-g-slice${index}`}
        className={classes('slice', index === chosen && 'selected')}
        transform={`rotate(${index * slice})`}
      >
        <path
          id={`wheel-dial${index}`}
          data-testid={`wheel-dial${index}`}
          className="wheel-dial"
          d={paths.face}
          fill={color}
        />
        <path
          id={`dial-path-outerCircle${index}`}
          data-testid={`dial-path-outerCircle${index}`}
          className="selectedPath"
          d={paths.rim}
          fill={color}
        />
        <line className="outer-line" y1={-radius * (1 - 1 / 30)} y2={0} />
        {chosen !== undefined && index !== chosen && (
          <path
            id={`overlay-selected-color${index}`}
            data-testid={`overlay-selected-color${index}`}
            className="selectedOver"
            d={paths.overlay}
          />
        )}
        <text
          id={`spin-dial-text${index}`}
          data-testid={`spin-dial-text${index}`}
          className="textPath responsiveText pwa"
          transform={`rotate(${slice / 2 - 90})`}
          textAnchor={isRTL ? 'start' : 'end'}
          fontSize={fontSize}
        >
          {lines.map((line, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: both lines may say the same
            <Fragment key={at}>
              {/* Separates the words of both lines, without taking any room. */}
              {at > 0 && !lines[at - 1]!.endsWith('-') && <tspan fontSize={0}> </tspan>}
              <tspan x={LABEL_END * radius} y={`${0.35 + (at - (lines.length - 1) / 2) * LINE_HEIGHT}em`}>
                {line}
              </tspan>
            </Fragment>
          ))}
        </text>
      </g>
    );
  });
});
