import type { EChartsOption } from 'echarts'

/** The number of values visible before the user drags. */
const VISIBLE_VALUES = 3
const BLUE = '#556FFD'
/** In pixels. */
const DIGIT_WIDTH = 7

/** Shortens large numbers: 1200 is 1.2k, and 12000 is 1.2w, for 万. */
export function shortNumber(value: number) {
  if (value >= 10_000) return `${(value / 10_000).toFixed(1)}w`
  return value >= 1000 ? `${(value / 1000).toFixed(1)}k` : String(value)
}

/**
 * The options of all charts: labels below, values on the left, the exact figure on tap. `right` is the space on the
 * right of the plot.
 */
const chartOption = (arr_x: string[], arr_y: number[], series: object, xAxis: object, right = 0): EChartsOption => ({
  tooltip: { trigger: 'axis', confine: true },
  grid: { left: '12%', right, top: 24, bottom: 24 },
  xAxis: { type: 'category', data: arr_x, axisTick: { show: false }, ...xAxis },
  yAxis: {
    type: 'value',
    // Counts need no fractions on the axis.
    minInterval: arr_y.some(value => value % 1) ? 0 : 1,
    axisLine: { show: false },
    axisTick: { show: false },
    splitLine: { lineStyle: { type: 'dashed', color: 'rgba(0, 0, 0, 0.2)' } },
    axisLabel: { formatter: shortNumber },
  },
  series: [{ name: '', data: arr_y, color: BLUE, label: { show: true, position: 'top' }, ...series }],
  dataZoom: [{ type: 'inside', startValue: 0, endValue: VISIBLE_VALUES - 1, preventDefaultMouseMove: false }],
})

export const barOption = (arr_x: string[], arr_y: number[]) =>
  chartOption(
    arr_x,
    arr_y,
    { type: 'bar', barWidth: 28, itemStyle: { borderRadius: [6, 6, 0, 0] } },
    { axisLabel: { interval: 0, width: 76, overflow: 'break', lineHeight: 15 } },
  )

export const curveOption = (arr_x: string[], arr_y: number[]) =>
  chartOption(
    arr_x,
    arr_y,
    {
      type: 'line',
      smooth: true,
      // Labels need a symbol, even an invisible one. A single value has no line, so its symbol is visible.
      symbol: 'circle',
      symbolSize: arr_y.length > 1 ? 0 : 8,
      label: { show: true, position: 'top', align: 'left' },
      areaStyle: {
        color: {
          type: 'linear',
          x: 0,
          y: 0,
          x2: 0,
          y2: 1,
          colorStops: [
            { offset: 0, color: '#4671FE' },
            { offset: 1, color: '#fff' },
          ],
        },
      },
    },
    { boundaryGap: false, axisLabel: { align: 'left' } },
    // Space for the last label, which begins where the plot ends.
    DIGIT_WIDTH * Math.max(0, ...arr_y.map(value => String(value).length)),
  )
