import type { EChartsOption } from 'echarts'

/** How many values a chart shows before the user drags. */
const IN_SIGHT = 3
const BLUE = '#556FFD'

export const zoomEnd = (count: number) => (count > IN_SIGHT ? (IN_SIGHT / count) * 100 : 100)

export function shortNumber(value: number) {
  if (value >= 10_000) return `${(value / 10_000).toFixed(1)}w`
  return value >= 1000 ? `${(value / 1000).toFixed(1)}k` : String(value)
}

/** What the app's charts have in common: labels below, values at the side, the exact figure at a tap. */
function chart(arr_x: string[], series: object, grid: object, xAxis: object): EChartsOption {
  return {
    tooltip: { trigger: 'axis', confine: true },
    grid,
    xAxis: { type: 'category', data: arr_x, axisTick: { show: false }, ...xAxis },
    yAxis: {
      type: 'value',
      axisLine: { show: false },
      axisTick: { show: false },
      splitLine: { lineStyle: { type: 'dashed', color: 'rgba(0, 0, 0, 0.2)' } },
      axisLabel: { formatter: shortNumber },
    },
    series: [{ name: '', color: BLUE, label: { show: true, position: 'top' }, ...series }],
    // A line goes on to the edge, towards what is dragged into sight.
    dataZoom: [{ type: 'inside', start: 0, end: zoomEnd(arr_x.length), filterMode: 'none' }],
  } as EChartsOption
}

export const barOption = (arr_x: string[], arr_y: number[]) =>
  chart(
    arr_x,
    { type: 'bar', barWidth: 28, data: arr_y, itemStyle: { borderRadius: [6, 6, 0, 0] } },
    { left: '12%', right: 0, top: '10%', bottom: 28 },
    { axisLabel: { interval: 0, width: 96, overflow: 'truncate' } },
  )

export const curveOption = (arr_x: string[], arr_y: number[]) =>
  chart(
    arr_x,
    {
      type: 'line',
      smooth: true,
      symbol: 'none',
      data: arr_y,
      areaStyle: {
        color: {
          ...{ type: 'linear', x: 0, y: 0, x2: 0, y2: 1 },
          colorStops: [
            { offset: 0, color: '#4671FE' },
            { offset: 1, color: '#fff' },
          ],
        },
      },
    },
    { left: '12%', right: 0, top: '10%', bottom: '20%' },
    { boundaryGap: false, axisLabel: { align: 'left' } },
  )
