import { FilterType } from './enum/editor'

export interface Filter {
  name: string
  /** As the `filter` of CSS or of a canvas. */
  css: string
  /** A colour that is then laid over the picture as soft light. */
  tint?: string
}

export const filters: Record<FilterType, Filter> = {
  [FilterType.None]: { name: '无滤镜', css: '' },
  [FilterType.Fresh]: { name: '柠檬', css: 'brightness(1.06) saturate(1.25)', tint: '#f4ff5c70' },
  [FilterType.White]: { name: '白皙', css: 'brightness(1.18) saturate(0.88)', tint: '#ffe9ee60' },
  [FilterType.Warm]: { name: '温暖', css: 'saturate(1.1) sepia(0.15)', tint: '#ff9a3c80' },
  [FilterType.Milk]: {
    name: '奶白',
    css: 'contrast(0.78) brightness(1.18) saturate(0.8)',
    tint: '#fff3dc70',
  },
  [FilterType.Cold]: { name: '琉璃', css: 'contrast(1.1) saturate(1.25)', tint: '#3c8cff80' },
  [FilterType.RetroI]: { name: '复古I', css: 'sepia(0.5) contrast(0.92)', tint: '#d9a04c50' },
  [FilterType.RetroII]: {
    name: '复古II',
    css: 'sepia(0.75) contrast(1.15) brightness(0.9)',
    tint: '#8c3c4660',
  },
  [FilterType.HongKong]: { name: '港风', css: 'contrast(1.25) saturate(1.2) sepia(0.25)', tint: '#2f9a6a70' },
  [FilterType.LightGreen]: { name: '浅青', css: 'brightness(1.08) saturate(0.85)', tint: '#6cf0c880' },
  [FilterType.Sea]: {
    name: '海风',
    css: 'brightness(1.05) saturate(1.2) hue-rotate(-10deg)',
    tint: '#28c8ff90',
  },
  [FilterType.Sunset]: { name: '日落', css: 'contrast(1.08) saturate(1.25)', tint: '#ff5a3ca0' },
  [FilterType.Kamakura]: {
    name: '镰仓',
    css: 'contrast(0.88) brightness(1.12) saturate(1.1)',
    tint: '#8cb9ff80',
  },
  [FilterType.Film]: {
    name: '电影',
    css: 'contrast(1.28) saturate(0.75) brightness(0.94)',
    tint: '#1e6e8280',
  },
  [FilterType.ColdWhite]: { name: '冷白', css: 'brightness(1.16) saturate(0.7)', tint: '#bcd8ff90' },
  [FilterType.Gray]: { name: '高级灰I', css: 'saturate(0.5) contrast(0.92)' },
  [FilterType.Gray2]: { name: '高级灰II', css: 'saturate(0.38) contrast(1.1)', tint: '#5a6e9670' },
  [FilterType.Gray3]: {
    name: '高级灰III',
    css: 'saturate(0.3) contrast(0.95) brightness(0.94)',
    tint: '#a08c6e70',
  },
  [FilterType.BlackWhite]: { name: '黑白I', css: 'grayscale(1)' },
  [FilterType.BlackWhite2]: { name: '黑白II', css: 'grayscale(1) contrast(1.5) brightness(0.95)' },
}
