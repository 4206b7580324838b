/** The phone app's table of texts in its other languages. English text → German, French, Japanese. */
const TRANSLATIONS: Record<string, [de: string, fr: string, ja: string]> = {
  APPLY: ["ÜBERNEHMEN", "APPLIQUER", "適用"],
  Apply: ["Übernehmen", "Appliquer", "適用"],
  Bar: ["Balken", "Barre", "棒グラフ"],
  Bullet: ["Zielwertdiagramm", "Graphique à puces", "ブレットグラフ"],
  Cancel: ["Abbrechen", "Annuler", "キャンセル"],
  "Canvas rendering failed. Maybe the available memory is not enough, please clean the memory and retry": [
    "Die Zeichenfläche konnte nicht dargestellt werden. Möglicherweise reicht der verfügbare Arbeitsspeicher nicht aus. Geben Sie Speicher frei und versuchen Sie es noch einmal.",
    "Le rendu du canevas a échoué. La mémoire disponible est peut-être insuffisante : libérez-en et réessayez.",
    "キャンバスを描画できませんでした。使用可能なメモリが不足している可能性があります。メモリを解放してからもう一度お試しください。",
  ],
  DELETE: ["LÖSCHEN", "SUPPRIMER", "削除"],
  "Deleted Items": ["Gelöschte Elemente", "Éléments supprimés", "削除済みアイテム"],
  EDIT: ["BEARBEITEN", "MODIFIER", "編集"],
  "Enable Delete": ["Löschen zulassen", "Autoriser la suppression", "削除を有効にする"],
  High: ["Hoch", "Élevé", "高"],
  "Insufficient data to plot the graph": [
    "Die Daten reichen für das Diagramm nicht aus",
    "Données insuffisantes pour tracer le graphique",
    "グラフを描画するためのデータが不足しています",
  ],
  Loading: ["Wird geladen", "Chargement", "読み込み中"],
  Low: ["Niedrig", "Faible", "低"],
  "Mark rows": ["Zeilen markieren", "Marquer les lignes", "行をマーク"],
  "Max:": ["Max.:", "Max. :", "最大:"],
  Medium: ["Mittel", "Moyen", "中"],
  "Metric of Bullet is out of the max graph range": [
    "Die Metrik des Zielwertdiagramms liegt außerhalb des darstellbaren Bereichs",
    "L'indicateur du graphique à puces est hors de la plage du graphique",
    "ブレットグラフのメトリックが、グラフの最大範囲を超えています",
  ],
  Metrics: ["Metriken", "Indicateurs", "メトリック"],
  "Min:": ["Min.:", "Min. :", "最小:"],
  "No model provided": ["Es wurde kein Modell angegeben", "Aucun modèle fourni", "モデルが指定されていません"],
  "Please select elements that you want to restore": [
    "Wählen Sie die Elemente aus, die wiederhergestellt werden sollen",
    "Sélectionnez les éléments que vous souhaitez restaurer",
    "復元する要素を選択してください",
  ],
  REFRESH: ["AKTUALISIEREN", "ACTUALISER", "更新"],
  "Rectangle Color:": ["Farbe der Rechtecke:", "Couleur du rectangle :", "長方形の色:"],
  "Rectangle Size:": ["Größe der Rechtecke:", "Taille du rectangle :", "長方形のサイズ:"],
  "Refresh to default configuration": [
    "Auf die Standardkonfiguration zurücksetzen",
    "Revenir à la configuration par défaut",
    "既定の構成に更新",
  ],
  "Refresh to saved configuration": [
    "Auf die gespeicherte Konfiguration zurücksetzen",
    "Revenir à la configuration enregistrée",
    "保存済みの構成に更新",
  ],
  "Retrieving Data ...": ["Daten werden abgerufen ...", "Récupération des données...", "データを取得しています..."],
  Settings: ["Einstellungen", "Paramètres", "設定"],
  Sparkline: ["Sparkline-Diagramm", "Courbe sparkline", "スパークライン"],
  "The Heat Map requires at least one attribute on row axis to render properly; it is recommended that two metrics be placed on the column axis as well.":
    [
      "Die Heatmap benötigt mindestens ein Attribut auf der Zeilenachse. Außerdem werden zwei Metriken auf der Spaltenachse empfohlen.",
      "La carte thermique nécessite au moins un attribut sur l'axe des lignes ; deux indicateurs sur l'axe des colonnes sont également recommandés.",
      "ヒートマップを正しく表示するには、行軸に少なくとも 1 つのアトリビュートが必要です。列軸にも 2 つのメトリックを配置することをお勧めします。",
    ],
  "The Image Map / Shape file cannot be found.": [
    "Die Datei mit den Bildbereichen wurde nicht gefunden.",
    "Le fichier de formes de l'image est introuvable.",
    "イメージマップ / 形状ファイルが見つかりません。",
  ],
  "The Time Series widget requires at least one attribute on the row axis and at least one metric on the column axis; optionally, one attribute can be placed above the metrics.":
    [
      "Die Zeitreihe benötigt mindestens ein Attribut auf der Zeilenachse und mindestens eine Metrik auf der Spaltenachse. Über den Metriken kann ein weiteres Attribut stehen.",
      "La série chronologique nécessite au moins un attribut sur l'axe des lignes et un indicateur sur l'axe des colonnes ; un attribut peut être placé au-dessus des indicateurs.",
      "時系列ウィジェットには、行軸に少なくとも 1 つのアトリビュート、列軸に少なくとも 1 つのメトリックが必要です。メトリックの上にアトリビュートを 1 つ配置することもできます。",
    ],
  "The widget requires at least two attributes on row axis and one metrics in column axis OR exactly one attribute on row axis and at least one metric on column axis for KPI List mode.":
    [
      "Das Widget benötigt mindestens zwei Attribute auf der Zeilenachse und eine Metrik auf der Spaltenachse. Als Liste von Kennzahlen benötigt es genau ein Attribut auf der Zeilenachse und mindestens eine Metrik.",
      "Le widget nécessite au moins deux attributs sur l'axe des lignes et un indicateur sur l'axe des colonnes, ou exactement un attribut et au moins un indicateur pour la liste d'ICP.",
      "ウィジェットには、行軸に 2 つ以上のアトリビュートと列軸に 1 つのメトリックが必要です。KPI リストモードでは、行軸に 1 つのアトリビュートと列軸に 1 つ以上のメトリックが必要です。",
    ],
  "There is not enough data to plot the graph.": [
    "Die Daten reichen für das Diagramm nicht aus.",
    "Les données sont insuffisantes pour tracer le graphique.",
    "グラフを描画するための十分なデータがありません。",
  ],
  "Your browser does not support HTML5": [
    "Ihr Browser unterstützt HTML5 nicht",
    "Votre navigateur ne prend pas en charge HTML5",
    "お使いのブラウザーは HTML5 に対応していません",
  ],
};
const LANGUAGES = ["de", "fr", "ja"];

/** The text in the language of the locale; one that the table lacks stays English. */
export const translate = (locale: string, text: string): string =>
  TRANSLATIONS[text]?.[LANGUAGES.indexOf(locale.slice(0, 2))] ?? text;
