/** The commonest words of German, the commonest first: from wordfreq by Robyn Speer, CC BY-SA 4.0. */
export const GERMAN = `
die der und in das ich ist nicht zu den von mit es ein auf für im sie eine sich auch dem des als er an dass
so bei wie aber aus hat sind nach noch wir du war nur wenn oder wird was werden einen am man um haben einer
zum kann über da dann einem schon habe ja mehr mir sein vor mal zur durch hier mich bis doch ihr immer jetzt
diese wurde wieder keine alle sehr können muss uns bin unter vom gut gibt hatte ihre dieser gegen seine
alles also geht viel zeit ab ganz machen denn meine damit dir will einfach ohne weil beim etwas waren zwei
mein eines kein seit soll selbst wo dich menschen hab heute kommt nichts nun würde leben wer macht anderen
deutschland ihm jahr ob ihn jahren seiner viele zwischen jahre wäre diesem dieses wurden dabei a dort müssen
gerade neue sondern erst ersten ihrer lassen sollte andere hast warum weiss weiter wirklich ihnen ihren s
mann wohl drei seinen vielleicht dazu diesen euch kommen wollen bitte hätte sei könnte sehen sowie tag
berlin dafür ins sagen steht während bereits deutschen ende nie uhr weg wegen besser einmal frau stadt welt
d gehen gemacht genau danke gar konnte leute neuen seinem unsere dies etwa jeder natürlich the bist gute
recht finden geben kinder m werde geld gleich keinen lange sagt teil allem beiden davon eigentlich fast
richtig tun arbeit de denen deutsche erste frage meiner sieht zurück deine jedoch klar paar grosse grossen
liegt welche wissen zusammen einige fall gab i kannst sicher e frauen ihrem kam allen darauf hatten letzten
meinen nein schön sogar vielen worden zwar allerdings art schnell sollen u darf jeden jemand später stehen
wollte ganze gerne möchte seite spiel weitere wenig b heisst liebe oft sagte fragen land neben statt dein
gehört lässt platz besonders geschichte ne nehmen of darüber deren hin vier gesagt guten kurz meinem morgen
sonst unser bekommen bzw euro gesehen kleine spielen weniger c familie ging haus sollten arbeiten bild
bleibt eigenen je möglich n weit deshalb eben gewesen glaube minuten polizei ausserdem beide findet ganzen
leider musste online stellen tage unternehmen woche würden besten bleiben daher grund kaum namen problem
daran halt nacht neu stand stunden thema beispiel genug allein dessen direkt echt halten kleinen schule
solche zeigt überhaupt anders essen lang usa abend dank ebenfalls eher h hinter mag musik münchen pro wasser
alten bald erhalten junge lieber nachdem ort sofort zweiten aller auto bringen danach deutlich dr finde hand
jede kopf männer nächsten unserer us damals endlich eu fünf gefunden gilt person schwer wichtig zeigen egal
gesellschaft hoch letzte r stark alter anfang gegenüber kind oben rund spd strasse bekannt bisher eltern
europa gott hätten los mutter wochen augen beste braucht denke gruppe her is meisten millionen schreiben
treffen trotzdem artikel bestimmt deutsch folge glück herr hilfe leicht mehrere niemand politik sache
scheint zunächst alte bayern bisschen denken fand film internet laut lesen oh personen regierung richtung
schliesslich stellt team and buch dinge dürfen früher geworden ii l prozent sohn spass stelle v wort bereich
besteht bringt ernst gross mensch mädchen o vater zukunft all darum eigene fahren fest form frei idee jedes
keiner liegen neues passiert österreich bevor gegeben hamburg jedem manchmal raus super t tut wahl wert wien
einzige entwicklung folgen freunde führt helfen kosten könnten obwohl sehe suchen weiteren ziel ziemlich
angst ca dadurch erfolg hause krieg lage läuft mai probleme september to verstehen voll wann wieso afd alt
aufgrund brauchen innerhalb insgesamt klasse konnten nimmt ok preis rein rolle stimmt tagen tod völlig zudem
ach ausser cdu gekommen gern gestern irgendwie kirche meist märz na seines trotz vergessen verschiedenen
vorbei zahlen anderes blick dagegen deinen ebenso führen kaufen lernen meinung name partei reden seiten w
willst wobei zweite hält jungen moment schlecht sechs spiele spielt sprechen video x august bilder dachte
glauben mitte november scheisse sowohl st wahrscheinlich april deiner einigen frankfurt freund insbesondere
p per peter raum spricht system tatsächlich z anderem bekommt erreicht gemeinsam juli juni links mach new
nämlich oktober schaffen setzen suche versucht bedeutet einsatz f falls gleichzeitig grosser habt hören
ihres köln möglichkeit nr rahmen rechts sachen schweiz stück welches fällt genommen hoffe höhe job liess
michael nächste sex sommer stunde titel tochter unseren wohnung wären zahl zehn handelt kennen kunst
mitarbeiter sah sorgen sprache verloren weise zumindest übrigens bad band chance fehler g gebracht hallo
hinaus langsam menge meter mindestens musst selber sicherheit spieler drauf erklärt erster gefühl gleichen
km laufen medien saison tv verschiedene weiterhin ziehen überall antwort bahn berliner dennoch dezember
gesicht guter machte monate seien somit thomas toll tragen vergleich versuchen entscheidung gedanken gehören
gemeinde gutes herz jahres januar jeweils nutzen nähe siehe sinn stuttgart sucht vorher welcher bereit daten
deinem falsch fertig foto häufig interesse kultur könig la luft lösung nen reihe schöne stimme boden bruder
erreichen februar frankreich fussball heraus informationen kennt kritik manche neuer nochmal opfer passt
plötzlich region richtige schwarz seid setzt situation sonntag unten warten wirtschaft anderer bevölkerung
darin deutscher firma gedacht geschrieben gewinnen hohen kamen kleiner kreis körper lass länger mitglieder
nachrichten punkt rede typ verein verwendet zeiten ausbildung beginn beispielsweise deswegen ergebnis eure
freundin gestellt grünen kenne kindern licht markt mittlerweile monat offen politiker politische rechte
regel russland solchen staat teilweise unserem weder acht bedeutung europäischen fc folgenden gefallen
hälfte lag martin programm reicht schüler selten sieben sowas text unbedingt unterwegs verbindung wenigstens
zeitung zuvor ahnung bürger eins erfahrung erklären erzählt funktioniert grad grösste hohe indem kampf kraft
mache monaten nahm okay politischen projekt präsident punkte sport tat zimmer zuerst alleine druck entfernt
facebook fehlt genauso grössten hans herren hört lediglich liste schauen soweit stimmen wochenende beginnt
bietet dran dritten durchaus erwartet fallen gehe inzwischen komplett kunden müsste niemals on schau schritt
staaten unterstützung verfügung verlassen wenige wirst wählen angebot bett blieb einzelnen erneut gefahr
gefällt genannt google hilft klein linie max natur schuld top wahrheit worte wusste öffentlichen aufs co etc
gmbh hey it k klingt knapp live mannschaft ordnung paris reich rot samstag satz teilen themen vermutlich
ändern aufgabe bezeichnet chef dollar entweder entwickelt fotos freuen geh gewählt john lehrer leipzig runde
scheiss schluss serie teile total verstehe veröffentlicht wollten ähnlich bank beitrag cm entscheiden
erkennen freitag früh gebäude gesetz gleiche hotel jedenfalls komm ländern nahe nennen zieht zug aktuell
bewegung china ehe ehrlich erde erfahren ergebnisse flüchtlinge folgt gebe gehabt gespielt gewalt gold
gruppen gründen karl nix no nummer rechten reise sieg sitzen start tür universität verdient verhalten
verstanden aktiv besuch bildung darunter denkt dürfte eh englisch gefragt glücklich grosses hart irgendwann
landes leuten linken länder offenbar post rest ruhe schreibt sinne werk begriff bericht drin erwarten fans
fenster for freien freiheit hannover jemanden lebens lebt meines mussten nennt schönen stolz verfahren
verkauft versuche vorstellen york zahlreiche zeichen zuletzt absolut arbeitet auswahl christian derzeit
dritte erfolgreich freude http interessiert j jungs leistung lieben meint meinte montag plan regelmässig
stellte trifft versuch vertrag wichtige zusammenhang angaben arzt befindet daraus en erstmals gegangen getan
grenzen hund linke mm sag schneller sicht zeitpunkt anzahl baden bau bloss entsprechend erstmal geführt
glaub grösse heutigen hintergrund immerhin karte langen lust mehreren meister regeln sobald solange sonne
tiere trägt unterstützt volk website wenigen al arsch ausserhalb bestehen folgende frank gelesen gesamte
gezeigt grenze handy internationalen kaffee komme kontakt könnt laden lustig mittel paul perfekt position
richtigen schloss schutz studium ständig unterschied verkaufen videos wagen winter you zusätzlich ag
aktuelle anschliessend benutzt bücher freie gewonnen heissen italien kollegen legen leid london mitglied
naja quelle sachsen studie tages technik tisch union urlaub verletzt weisst welchen werbung amt auge betrieb
bier brachte club draussen einfluss erfahrungen erwähnt fällen fühlen führte fürs gebiet gericht himmel iii
irgendwas jahrhundert jugend kleines maria massnahmen möglichst patienten persönlich schlafen teilnehmer
tief verbunden voller willkommen aktuellen antworten autos bauen besondere bieten deutschlands energie
erinnert ex fuss geboren geschafft glaubt herzen hoffnung holen kilometer merkel relativ schweizer show
sitzt spät sterben stets tolle trainer usw version wald abschluss aufgenommen basis begann beschäftigt csu
dahin ddr ding friedrich gelten gesamten gespräch gesucht getroffen interessant irgendwo meinst
möglichkeiten müller nachricht nötig parteien partner party qualität richter schaden schulen see tor täglich
verlieren wahr aktion anteil app aufgaben ausschliesslich beziehung cool david dresden froh funktion genutzt
gesetzt halte haut hielt hinten inhalt kontrolle kurze leisten minute möchten rücken soldaten sozialen
starke vergangenheit vertrauen wirkt zustand aussehen bewusst bremen damen diskussion entschieden fdp fehlen
fort franz fährt gehalten gestorben grössere ideen könne künstler literatur miteinander organisation
passieren rennen sage schade schlimm sekunden setzte soziale türkei umgebung verantwortlich weltweit wünsche
youtube zog zufrieden zusammenarbeit berichtet düsseldorf et familien geburtstag gegensatz gekauft
grundsätzlich hände insel machst netz normal prozess schwester sprach un vertreten vorhanden wolfgang
wünschen zuhause ans autor bezahlen brauche dienst dumm eindruck enthält entstehen feiern feuer fühlt
gefahren geschehen grüne halle hingegen interview kamera lachen praxis preise ruhig szene telefon trinken
unterstützen verhindern weissen wetter wiederum zugleich zählt album allgemein bestimmte bestimmten
bundesliga dar demokratie eingesetzt entdeckt erinnern erstes extrem flughafen freut gebaut grün jährige
kostenlos krankenhaus link längst mund osten positiv schützen tot tritt verkehr verlag wen werke wichtiger
wiener wirken allgemeinen anschluss anspruch arm armee auftrag ausland behandlung bestätigt böse diesmal
dorf einzelne erfolgt erhält erscheint fiel findest gelernt gesprochen grösser handeln herbst hoffentlich
hängt karten konzept kämpfen min notwendig näher plus professor rat reichen spiegel spitze star strassen
test tour verantwortung wege weiteres wesentlich wunsch andreas aussen behandelt beiträge bekannten bessere
blut bürgermeister büro ehemaligen erlaubt fanden farbe führung garten gegner gründe gäste heimat industrie
innen jahrhunderts kg kostet legt leitung lied liga mehrheit offensichtlich robert schliessen schwarze
solltest unglaublich van vorne waffen westen wohnen abs be befinden bezahlt bezug bilden bus by england
entstanden fernsehen filme finale find general geschlossen kaiser leiter meer neun park polen schwarzen
theater traum verwendung werte wirkung zeigte öffentlich alexander anlage arme arten ausgabe baby beträgt
brief enthalten erzählen fahrt freunden gewissen herum höher internationale iv juden kauf kommentar
landkreis leistungen modell museum nehme produkte religion roten stärker urteil veranstaltungen versteht
vertreter verwaltung verändert wow zahlreichen öffentliche übernehmen angriff bekam echte einiges
europäische forschung fälle geplant grundlage grösseren herrn jung karriere letzter mark material mögen nett
polizisten schafft schicken schrieb seele selben strom treten trump unfall ungefähr wollt abends
abgeschlossen ausstellung beginnen daniel entgegen erklärung falle fragt frieden geil gelegenheit geschäft
gezogen gingen hauptsächlich hinzu krank lauf lief milliarden mittwoch moderne möglicherweise rom rum
schwierig strecke studien städte verdienen weisse wichtigsten wind zentrum öffentlichkeit allgemeine
alternative angeboten ansehen aussage besonderen dauert davor dortmund eigenes einzigen erhielt extra fahrer
französischen genannten gesundheit ha hof international klaus leiden ma mama not presse produktion radio
reisen schlechte selbstverständlich sendung sicherlich song sorry twitter vollkommen walter wand weiterer
welchem wissenschaft wunder überzeugt at bahnhof bedarf bedingungen benutzen besuchen di ecke einführung
empfehlen eröffnet generation hoffen israel küche mail masse melden mitten schaut schiff schlimmer seitdem
sogenannten sowieso spanien spielte standen starken stiftung unmöglich verdammt vergangenen vollständig
werner wär zerstört ah anfangen bekannte beruf besitzt computer entspricht finger fleisch fliegen gearbeitet
geist georg halb jan laufe le leichter main mio offiziell pc quellen roman schweden starb steckt stein
technischen unabhängig verhältnis ziele zweifel alkohol anna blau bund donnerstag durchgeführt ebene
entsprechenden erinnerung erleben erlebt euer falsche firmen fordert gemeint geschichten gottes handel heinz
hinweis höhere institut interessen jeweiligen kurs lager männern müssten norden one reaktion rote schlagen
siehst sparen steigt studenten up veranstaltung vieles wm zürich amerikanischen aufmerksamkeit ball breite
bundesregierung dienstag entlang entsprechende früheren fühle gegend heinrich historischen holz keinem
kommission kriegen kurzen länge meistens passen ps punkten red risiko runter russischen sodass sorge
sprachen stil stimmung tatsache teils trat traurig täter unseres wein woher zuschauer zweck überrascht
amazon angenommen armen bestand besucher bewegen bildet darstellung dienen entsteht entwickeln feld gewinn
geändert gibts grade heiligen information johannes kino lasst league legte letztes lösen me nase nürnberg
original pause prinzip prüfung regen schwere schöner starten technische tradition training typen tätigkeit
umwelt ursprünglich verwenden vorstellung vorteil weihnachten wem wilhelm willen würdest zählen öffnen
übernommen abgesehen abstand amerika angeblich ansonsten antrag
`;
