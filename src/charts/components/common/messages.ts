/** Texts of the chart components, the settings panels, the color bar and the dashboard toolbar. */
export const chartMessages = {
  en: {
    chartsDashboard: {
      axisRange: 'Axis range',
      continueDataStream: 'Continue data stream',
      pauseDataStream: 'Pause data stream',
      redrawAllCharts: 'Redraw all charts',
      startStreamRecording: 'Start stream recording',
      stopDataStream: 'Stop data stream',
      stopStreamRecording: 'Stop stream recording',
    },
    chartSettings: {
      generalSettings: 'General settings',
      hideMask: 'Hide mask',
      showMask: 'Show mask',
      ranges: 'Ranges',
    },
    colorBar: {
      resetValues: 'Reset values',
      rightClickToEdit: 'Right click on colorbar to edit',
    },
  },
  es: {
    chartsDashboard: {
      axisRange: 'Rango del eje',
      continueDataStream: 'Continuar el flujo de datos',
      pauseDataStream: 'Pausar el flujo de datos',
      redrawAllCharts: 'Redibujar todos los gráficos',
      startStreamRecording: 'Iniciar grabación de transmisión',
      stopDataStream: 'Detener el flujo de datos',
      stopStreamRecording: 'Detener la grabación de la transmisión',
    },
    chartSettings: {
      generalSettings: 'Configuración general',
      hideMask: 'Ocultar máscara',
      showMask: 'Mostrar máscara',
      ranges: 'Rangos',
    },
    colorBar: {
      resetValues: 'Restablecer valores',
      rightClickToEdit: 'Haga clic derecho en la barra de colores para editar',
    },
  },
  ja: {
    chartsDashboard: {
      axisRange: '軸範囲',
      continueDataStream: 'データストリームを続行',
      pauseDataStream: 'データストリームを一時停止',
      redrawAllCharts: 'すべてのチャートを再描画',
      startStreamRecording: 'ストリーム録画を開始する',
      stopDataStream: 'データストリームを停止',
      stopStreamRecording: 'ストリーム録画を停止',
    },
    chartSettings: {
      generalSettings: '一般設定',
      hideMask: 'マスクを非表示',
      showMask: 'マスクを表示',
      ranges: '範囲',
    },
    colorBar: {
      resetValues: '値をリセットする',
      rightClickToEdit: 'カラーバーを右クリックして編集します',
    },
  },
  pt: {
    chartsDashboard: {
      axisRange: 'Faixa do eixo',
      continueDataStream: 'Continuar o fluxo de dados',
      pauseDataStream: 'Pausar o fluxo de dados',
      redrawAllCharts: 'Redesenhe todos os gráficos',
      startStreamRecording: 'Iniciar gravação da transmissão',
      stopDataStream: 'Interromper o fluxo de dados',
      stopStreamRecording: 'Interromper a gravação da transmissão',
    },
    chartSettings: {
      generalSettings: 'Configurações Gerais',
      hideMask: 'Ocultar máscara',
      showMask: 'Mostrar máscara',
      ranges: 'Intervalos',
    },
    colorBar: {
      resetValues: 'Redefinir valores',
      rightClickToEdit: 'Clique com o botão direito do mouse na barra de cores para editar.',
    },
  },
  zh: {
    chartsDashboard: {
      axisRange: '轴范围',
      continueDataStream: '继续数据流',
      pauseDataStream: '暂停数据流',
      redrawAllCharts: '重新绘制所有图表',
      startStreamRecording: '开始录制',
      stopDataStream: '停止数据流',
      stopStreamRecording: '停止流录制',
    },
    chartSettings: {
      generalSettings: '常规设置',
      hideMask: '隐藏遮罩',
      showMask: '显示遮罩',
      ranges: '范围',
    },
    colorBar: {
      resetValues: '重置值',
      rightClickToEdit: '右键单击颜色条进行编辑',
    },
  },
};
