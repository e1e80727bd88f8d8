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
übernommen abgesehen abstand amerika angeblich ansonsten antrag anwendung baum behalten berg bislang bonn
bühne city ehemalige fischer frühen geblieben gemeinsamen haare hessen komisch mehrfach nem nächstes
parlament persönliche praktisch private respekt schuhe schönes simon steuern warte wichtigen zwölf analyse
andererseits aufnahme auftritt aussagen behörden berichten beteiligt brücke dient erfüllt ergibt freue
förderung gelegt gemeinden gemeinsame geniessen geschaffen geschickt getötet glas heiss hierbei hiess johann
josef jährigen konzert möglichen münster nachbarn news nrw politisch publikum real rechnung sammlung service
standard streit städten teams theorie tier umgang verkauf verständnis werfen weshalb west angefangen
beschreibung charakter daneben desto dringend eingestellt entscheidungen gang gebraucht gefährlich gerät
gewisse halbe hamburger heisse hängen höre leer manchen modernen my realität republik retten rhein schmidt
sogenannte stattdessen steigen syrien termin texte tipps verboten witz zugang zweimal übrig begonnen
betrachtet beziehungen brauchst eigener eindeutig einrichtung eis erhöht erscheinen experten falschen fan
gast gegenteil gelang gemäss gewinnt homepage japan jesus jugendliche jährlich kategorie kommenden kommst
krankheit morgens nachts namens nazis nutzer nutzung otto papier pflanzen posten richard russische schlägt
sitz stefan stehe ton tätig unterschiedliche verlauf verpflichtet wechsel übrigen afrika ansicht aufbau
automatisch beendet beine beispiele beschrieben betrifft bot chancen dame design durfte frisch fuhr gelassen
george hervor informiert islam keller lasse lohnt momentan nahezu offenen persönlichen privaten präsidenten
rock sorgt staffel stammt unterschiedlichen untersuchung verliert versuchte with worten württemberg
übertragen angebote anhänger anlass as bekomme besonderes big dach dargestellt dauer demnach einfache
einheit eng englischen ergeben erklärte farben gewicht hersteller händen häuser jemals jürgen kaputt
minister mittels niveau pdf philosophie positive projekte präsentiert rechnen schliesst schweren software
süden teuer toten unmittelbar unterricht verfolgt verlangen vorschlag wahre weist widerstand wolf zentrale
ärzte äusserst abteilung adresse amerikaner anzeige ausnahme aussieht bester betroffenen bisherigen do
einiger fläche fordern formen gegründet gestalten gesund gewann hauptstadt hi high hoher höchsten infos jene
kalt liest ludwig medizin mission mögliche müsse nachmittag null pass pflicht ruf ruft singen single that y
zeug zeugen zweiter anscheinend autoren bar beweis black brandenburg breit drogen einfacher endet ersetzt
freiburg ganzes gefühle geschenk gesetze grossartig hunde höchste kommunikation lautet leser liebt mainz
manager media mühe nah niemanden nord ost privat rang revolution schauspieler scheinen spätestens stecken
temperatur tja uni verbreitet verlangt vermeiden voraus wahlen wartet wettbewerb world ältere älteren
österreichischen achten apple auflösung ausgezeichnet bd besitz besseren betrieben dasselbe details einst
einstellung fahrzeuge figur flucht formel geb griechenland griff hasse holt höheren integration james
kümmern langer maschine mut op phase produkt prof ring schlechter schulz teilnahme tore traf ums wohnungen
womit ähnliche überlegen übersetzung überzeugen angesichts anti au ausdruck besitzen bestellt bewegt
beweisen bewohner bundestag code debatte definitiv dm drehen ehre eier eingeladen einrichtungen erschienen
forum gas geschmack gratis hermann hinweise hundert interessante journalisten kriegt letztlich liefern
liessen mord moskau möchtest oberen ohnehin personal pläne restaurant schmerzen schwanz schwierigkeiten
solcher spur standort trug vorgestellt vorsitzender weh wichtigste witzig worauf wähler zumal achtung
amerikanische anstatt aufhören aufmerksam auftreten ausgeschlossen bedeuten begeistert besucht boot
christoph daraufhin entstand erforderlich europas ewig fahrzeug frag geeignet gemeinschaft halben
hergestellt historische hm inneren kochen machten marke musiker nahmen normalen rufen san schlaf schnitt
silber smartphone status story tasche tom unterscheiden verteilt wechseln werd zufällig ändert abhängig
aktien angekommen anwalt aufnehmen auswirkungen behauptet beobachtet bitten braun brüder echten
eigenschaften engel erstellt französische funktionieren getrennt haltung island jugendlichen kommentare
krise kurzer methode milch mist normalerweise speziell strafe sturm this tipp ukraine vaters verheiratet
verlust verpasst versehen verzichten via warm webseite zeitraum zustimmung zusätzliche öfter abschnitt
alltag anfangs angesehen auflage ausreichend banken beobachten beschreibt betroffen brot diejenigen
einwohner elf erfolgen ernsthaft erschien festgestellt frühstück gaben geburt gespannt grunde hass hauses
hierzu hör kern kreuz müde ner nerven open philipp planung rollen sc schatten schicksal shop spuren startet
stern sämtliche tiefe tu ungarn unternehmer ursache verbrechen verurteilt veränderungen vielmehr vorbereitet
wild wohin wolle änderung übersicht arbeitgeber aufgebaut begleitet beides benötigt besitzer beteiligten
blog bundesrepublik dingen diskutiert el ermöglicht fakten feuerwehr flug folgte frankfurter galt german
geschlagen geöffnet hochschule infrastruktur joachim katze kleinere kriege kritisiert kräfte lagen lösungen
maschinen mass messer methoden nachfolger nutzt offene oma operation pfarrer pflege profil rückkehr sagst
salzburg schwerer sender sieger sinnvoll social sofern soviel statistik stress tausend tote umfeld user
vergeben verhindert verstand volle weltkrieg air anhand arbeiter augsburg beschlossen botschaft bundeswehr
cd denk einerseits erfüllen erinnerungen erkannt euren eventuell fahrrad festival ficken gelände generell
gerhard geschwindigkeit getragen gucken herkunft hochzeit hrsg humor hättest informieren initiative kanal
klare kuchen kurzem lächeln marketing normale produziert quasi redet sass scheinbar stellung sv süss umfasst
variante verbessern vereins verlor washington wächst zeitschrift anlagen augenblick ausgaben belegt blieben
bord brauch community erkennt eur fick frühjahr geholfen genauer genügend graf hinein hitler jobs
kombination lieb maximal motor nationalen niederlage ohren orte papst prüfen rand rief sammeln schlechten
schlug schmeckt schritte se server sitze stadion station verbot verfolgen verhandlungen verändern vorstand
vortrag westfalen absicht aufgestellt aufklärung begründung behaupten best bezeichnen bezeichnung bezieht
bezüglich bildern blöd bock christen direktor eingeführt eintritt ermöglichen existiert fahre flugzeug fr
fragte führer gefängnis gehörte gelb gib grossbritannien hals hunger inhalte keinerlei kirchen klassischen
kleidung königin könntest landschaft lehre liebsten life lkw love management mannes menschheit metern nazi
ordentlich papa plätze regionen sauber seh sichern solle taten trend unteren unterschiede verfassung
verschwinden viertel vierten vorbereitung wach wachsen wirft wunderbar zufall aktivitäten bedenken bereichen
bescheid besetzt bestätigen bezirk brand business carl dahinter dauern dieter drüber drücken einfachen
engagement entscheidet enttäuscht erfolge ff figuren gelaufen greifen helmut hölle interessieren kannte
karlsruhe kennst koch landwirtschaft last lebe leise lese lieder locker lügen mario merkt mitgliedern nato
niedersachsen nimm schnee sichtbar späteren stieg stoff studio summe tee therapie tollen truppen umsetzung
umso umständen untersuchungen verband vogel vorteile weisen weitgehend windows wissenschaftliche zunehmend
öl anbieten anschauen arbeite bayerischen beantworten betrug dankbar denkst dicht doppelt dreht drittel
einzig erhöhen fluss freundlich freundschaft fritz geschäfte gestaltung gezwungen gäbe günstig heim
herstellung heutige horst hose häufiger info inklusive innere irgendwelche jahrzehnten junger kapitel klappt
klima klinik konto kunde lauter mannheim motto nachfrage prinz sahen schriften sebastian solch stammen
sterne still strand strategie struktur stufe stärke tausende untersucht verfügt vergleichen vermögen
verursacht voraussetzungen vorgehen vorn vorsichtig vw we wodurch zdf zuständig überraschung aktionen
anbieter anforderungen anfrage angegeben ausdrücklich autobahn bauer behandeln bemerkt besseres bestellen
blumen bmw dicke dunkel eingerichtet fett forderung forderungen fremden fuer fängt füsse gegenwart gehirn
gelöscht geräte geschieht gesperrt grossteil gründung gymnasium handlung herzlich iran komplette konkurrenz
kölner loch markus matthias mauer million nachdenken nette nieder nochmals offiziellen orten parallel pferd
reagiert reine runden scharf schlag schnelle schwach schweigen songs spannend stell stirbt stücke süd
treiben turnier töten ulrich unternehmens unterschiedlich vereine vieler vorbild wahren warst weile
wesentlichen wiesbaden wissenschaftler wissenschaftlichen wozu zucker zuge züge abenteuer archiv bauern
beinahe ben brasilien deutsches effekt ei elemente ereignisse erledigt ermittelt fassen funktionen
fähigkeiten gabriel game gebildet gegenseitig gegessen gelingt geraten gestaltet greift heilige https
identität jederzeit katholischen kerl langweilig liefert liter magazin mannschaften marie merken messe meyer
mini netzwerk organisationen organisiert rad reagieren schien schlüssel schulden schuss schönheit sexy
spenden staatlichen steuer thüringen unterhaltung verbringen vs wesen wofür wohnt älter überblick übernimmt
überwiegend anerkennung ansatz ausbau basel beamten berichte bestehenden betrachten beziehen bäume chat
chemie damaligen dick dienste einschliesslich erwachsene ferner flasche format gebeten gedanke gehts
gelangen geschlecht go hinterher hörte kandidaten leichte mischung mittelpunkt müll münchner offizielle out
pferde plattform play pop positiven rassismus reduziert sitzung ss süsse tabelle türkischen umfang
unterhalten vereinigten verfügbar verstärkt wachstum waffe wirtschaftliche wirtschaftlichen übel absatz
absolute account atmosphäre ausgesprochen bekommst beschäftigen bibliothek brust darstellen direkte direkten
diskutieren dritter eingang em enden erhoben ernährung erweitert felix fraktion freiwillig from fördern
garantiert geile geprägt gewohnt glaubst haar hammer harry helden indien jean kevin konflikt kooperation las
lol lächerlich mittleren nachher nannte negativ or perfekte problemen richten räume schneider strukturen
systeme sänger tanzen tode türen umfrage verbindungen versprechen vorstellungen wagner wirklichkeit zahlt
zufolge akademie albert allzu angela annehmen ausgehen bernd bestes betont bezogen darmstadt datum deal
definition droht einladung endgültig englische fair finanzierung franken free gefühlt gelungen gerechtigkeit
gering harte heidelberg herrscht hut jener jähriger kapitän katzen klassen klassische klicken koalition
kontakte mode mr oliver paket perspektive putin rauchen regelung staatliche systems teufel umgehen umgesetzt
vermisst vorgesehen vorsicht wiederholt würzburg übersetzt abgelehnt akzeptieren angebracht ard aufstieg
aufwand auseinander baut beenden bern bestimmen bio blatt burg bösen darfst dpa edition einsetzen entwurf
erfasst erwischt feste französisch freizeit front gehalt gelöst gespräche gewinner grundlagen innenstadt
jemandem jäger king kleineren konsequenzen les löschen löst magst mehrmals modelle nordrhein positionen
rente ritter schreibe schwerpunkt schwimmen spüren street telekom tim tonnen verbesserung verschiedener
versicherung versorgung veröffentlichung westlichen your zwecke änderungen österreichische övp übergeben
überlassen üblich üblichen abgeordneten adam android angeht arbeitete aussicht bauch beziehungsweise bleibe
breiten cent cup diverse einziger entfernung entlassen erheblich erinnere ersetzen eröffnung fach feier
filmen freier fremde geheimnis geholt gelegen gemeldet gerecht gesammelt guck göttingen hauptsache henry
heutzutage hinsicht hinweg höchstens insofern jo julia kassel kiel kohle kritisch künftig linien längere
menschlichen müsst oberfläche opposition option pkw rainer rechtzeitig rheinland rosa sand schatz schickt
schmerz schäden schätzen schönsten stattfinden stärken tanz tatort temperaturen testen time umgekehrt
verdacht verrückt verteidigung wisst ärger überraschend aktive altes angegriffen angelegt beliebt beratung
bernhard berücksichtigt beteiligung braunschweig britischen center charles decke eigentliche einkommen
entfernen entwickelte erdogan erfolgte erreichte existenz feiert festen fokus forscher games gefolgt
gelegentlich geschäftsführer gestartet glückwunsch hafen haha he inkl kauft lernt magdeburg nationen
preussen rezept sa schiessen spannung trennung träume typisch verbessert verbreitung verliebt veränderung
wahnsinn weber wenden wünscht abgeben aktiven arschloch australien barbara bedroht berge berufen betreiben
bewertung bielefeld bischof blauen britische chaos definiert deines dichter ergänzt erlauben ersatz
erweiterung existieren feind flügel franzosen fur gebrauch gefordert gehst genaue geringer haufen haushalt
herrschaft hierfür hotels jüdischen kategorien kindheit knie kontext krebs lady leidenschaft lokalen master
miete militär mitarbeitern mobile mond nackt nee ohr peinlich planen politischer potsdam rathaus richtet
rose schriftsteller sprecher stahl tiefer tolles verbindet verschwunden verteidigen vorkommen vorschläge
wörter zitat zoll öffnet überleben überlegt überprüfen alex alternativen anhalt aufnahmen ausgestattet
befand bereiche box branche demnächst don durchs dürften erfolgreiche eva event fein fernseher fisch fit
galerie gebiete gefördert grossem heftig herausforderung herzog joseph justiz kampagne konkrete korrekt
krone laufenden lebensmittel level lisa louis menschliche migranten oftmals pr priester präsentieren
regensburg russen schätze siegen sozial staates stock technisch tieren träger tränen unrecht vierte villa
voran wahlkampf werdet wählt üben aachen ad angesprochen angezeigt anne arbeitnehmer architektur
auseinandersetzung ausgerechnet ausgesetzt bach bachelor begründet beschreiben bundes chor chris darstellt
date day del demokratischen echter einkaufen einstellen enge erwachsenen erzeugt erzielt faktoren feinde
feststellen flächen frühere führten gedreht gefeiert gemüse gerettet gewinne gewusst golf graz haft heft
hinsichtlich hitze home händler italienischen kanada kenn krass krieges kurt käse landen lebte logo nation
nationale nich physik planeten portal profitieren reifen riesen rudolf salz sauer schiffe schleswig shirt
singles situationen spannende spö streng stört trennen umsonst vorgenommen wandel weite wieviel wovon würd
zentralen ähnlichen österreicher übernahme anlässlich annahme anzeigen aufgefallen aufgehoben ausländer
befehl behörde bein berater betrag betriebe bibel dumme durchschnitt ehefrau eigentlichen einander einziges
entdecken entscheidend erfolgreichen erstaunlich eurer finanzielle gerufen gesichert gipfel gr grüsse harten
intensiv jack jüngeren klang königs lacht lecker löwen manfred mathematik mercedes mitnehmen motivation
natürliche net neubau pfalz prinzessin probieren profi quatsch reihen römischen schrift schwarzer seht
serien spezielle steine strecken technologie teilnehmen tests unterlagen ursprünglichen verbinden
vereinigung verletzung verlässt wars weinen zeitungen zweier zähne afghanistan aspekte ausgeführt
ausstattung beeinflusst begrenzt beschluss bestandteil bestehende beweise brechen bricht brüssel demo drama
ehren empfangen entstehung erlangen evangelischen gebieten gefangen gerechnet gesellschaftlichen geworfen
günter halbfinale herbert iphone jagd kenntnis klage kloster klären kollege konferenz konzentrieren kürzlich
male massiv mexiko mitteln momente mädels objekt patrick polizist ran rande rasch reaktionen seitens solches
spontan stars szenen teilt terroristen treibt türken verantwortlichen verraten verständlich vollen
vordergrund vögel wahrscheinlichkeit weltmeister zone zweites alfred angekündigt angewiesen anton austausch
bedingt belgien bergen beschränkt blaue block bochum dialog diskussionen dunkle ed einheiten einnahmen
erhielten erhältlich errichtet erzählte fassung fliegt frische füssen geschenkt geschützt grab hd hell hsv
hübsch institutionen investieren irgend jahrzehnte jenseits kabel kim kleid küste landtag lädt marco mega
messen natürlichen negative note pizza provinz redaktion räumen schneiden schülern sekunde seltsam set
signal sog sprich stoppen symbol traditionellen trocken unsinn unterscheidet update verlängert versteckt
versteh vgl vi vorlage vorschriften wünschte äussern ablauf abschied anrufen ansichten are arena austria
bedient begleiten beraten bereitet bewertet bewusstsein buchstaben christlichen dfb digitale dreimal
eigentum erwartungen finanziellen finanziert flüchtlingen fuck geboten geleistet geliefert generationen
geringen geschlafen griechischen hahn hiermit hunderte idioten konkreten kontrolliert krankheiten kumpel
liege lokale marc marx microsoft mittag motiv muster national parkplatz partie porno protest raten riesige
riesigen schlacht späten tel tourismus transport typische türkische unbekannt verhältnisse vermitteln
vermittelt versetzt vielfalt virus voraussetzung wichtiges widerspruch wlan wussten zeigten zerstören
zugänglich affäre anerkannt angehörigen angenehm angriffe aufgegeben bat beachten befreit belegen besonderer
bestanden bestens briefe ch christus daheim digital dreck dunklen durchführung dvd einig entschuldigung
erfährt erzielte festgelegt fühlte geprüft geringe gewünscht goldene grundstück gutem hinterlassen index
isst kasse kindergarten kindes knochen kontrollieren kriterien kämpfe laune leitet logik medizinische mengen
mike mittelalter neuem olympia onkel pokal propaganda qualifikation quer re rechtlichen regisseur reiche rio
samt sarah schlechtes schulter senden speziellen streifen stuhl talent tickets vertraut verträge vorhandenen
vorwurf ware weibliche wetten wonach wurzeln wut wüsste zinsen übers abstimmung anruf armut beantwortet
begriffe brach brauchte decken derart dokumente dorthin dänemark einverstanden entspannt ermittlungen
erzielen fern first folgendes gefasst gelebt genossen gerichte geschah geschenke grand group grundschule
heil holstein house immobilien klagen klaren klassiker konkret kritische leo lippen meldung ms muslime
nebenbei nö off plant power reform schaue scheitern spieltag spreche sätze ticket toller träumen verordnung
versprochen werken wies wirkte woran wunderschön ähnliches übernahm abkommen agentur andrea argumente
aufgeben ausführung billig blind bonus brachten chinesischen content dauerhaft dieselbe duisburg
durchschnittlich ebay ehemann eingehen empfang entsprechen erfurt erkennbar erstellen experte fangen
fähigkeit genannte ggf gras günther heiraten historisch hohem höhepunkt irak jörg katastrophe kette langem
langfristig leere legende like madrid mangel medikamente meldet mitmachen ns obama passend premiere
reichlich richtiger rtl sack schief schild sichere sonstige springen stille städtischen tiefen umsatz
verhaftet verlegt versammlung vorsitzende welle white william wärme zeichnen zitiert äh überwachung altstadt
ansprüche argument beeinflussen beider belastung berührt besorgt betreibt bewiesen bleib college db
derselben durchmesser durchsetzen eigentümer elisabeth erhöhung erkenntnis erziehung faktor ford frühling ge
geduld gefährdet gemessen geredet gezielt gründer hattest herzlichen hilfreich hmm hobby holte höchst inseln
instrument integriert investiert katholische kritiker kämpfer kämpft kümmert letztendlich lohn lüge
meinungen mieten ministerium more möge nahen praktische prozesse psychologie risiken schenken senat sky
soeben staatsanwaltschaft starker stellten stören such umstände untersuchen ursachen wahrnehmung weichen
wende werkstatt wiederholen zeige zogen zunge zurzeit ägypten abgegeben asien aufenthalt basiert begrüssen
berechtigt betreuung blätter börse büchern dan dicken donald doof empfehlung empfiehlt empfohlen engen
entwicklungen ereignis erfunden erkenntnisse ermordet erworben evtl fifa finanzen fünften gebühren
genehmigung glatt goethe grösster günstiger happy hielten jacke jahrelang kulturelle lee lehrerin
medizinischen meisterschaft metall model modern modus mrd märchen nsa oper oscar pünktlich q ressourcen
restlichen roth schlicht schwestern spielten stephan studieren söhne tempo termine these tübingen verliess
verzichtet vielzahl vorerst web witze womöglich zugelassen zustande abgeordnete action adolf angabe ankunft
anmelden anschlag apps aufstehen ausgelöst ausnahmen autofahrer bayer bestimmungen betreiber bezeichnete
bill brille café champions derjenige detail deutliche diversen entschied erzeugen fazit fortsetzung
gebrochen gehandelt geplanten germany gestiegen gestohlen getestet gg goldenen grau handelte hollywood
hurensohn intelligenz irre jena journalist julian kalten kapital kennenlernen kongress laura lebenden linz
magen mary maul ministerpräsident mochte mütter nahrung nationalmannschaft niemandem nächster obst packen
pech piraten portugal rechtliche regie regionale schuldig seehofer sg sieh skandal sms sozusagen spanischen
stationen stehenden streiten tal tendenz terror trafen trage treffer tunnel verlängerung verstecken
verteilen vfb vorhaben vorhin weiten zugunsten zurecht österreichs überprüft übersehen übertragung übung
abitur akten akzeptiert anliegen aufgeführt autorin barcelona begegnung benjamin bequem borussia br can
diesel dj dokumentation drückt dt durften dusche einschätzung erschossen exakt finanziell folgten gebunden
geklärt geregelt gesang gesellschaftliche gesetzlichen halbzeit hassen held hütte ice infolge investitionen
italienische jahrgang jens jetzigen just kostenlose käme leichten leidet lord mails maus monster npd
persönlichkeit platte produzieren reduzieren religiösen roger schalke schauspielerin schick schrecklich
seither sicherer singt sir sound spruch stattfindet studiert störung support tempel teurer tue ufer unklar
unterhalb varianten verletzungen verwirrt warf who wilde wirtschaftlich xd zentimeter zusammengefasst
ältesten angepasst aufbauen aufeinander aufgeregt ausgebildet ausgleich auskunft auszeichnung beamte
bearbeitet bedienen berufung bestraft bob botschafter brennt christliche dazwischen doktor erfüllung erich
erwähnen esse express flagge forderte fortschritt friedhof fuchs geleitet gitarre grafik ideal individuelle
irgendetwas jones jüdische kids kilo klingen kompliziert kredit kugel kulturen kühlschrank major mittlere
mörder negativen neulich notwendigen olympischen opa opfern patient richtungen robin roboter roland
schlimmste schmuck sicheren sp suchte titten touristen ulm umgeben umzug ungewöhnlich uwe verglichen
vergnügen versorgt verstorbenen vorm what zb zeichnet zerstörung zumeist örtlichen abnehmen abseits aha
angeles anstieg arabischen arthur audi ausgang befreien begangen beitragen bemüht berühmten beschädigt
besetzung betreten bewegungen burger bvb chemnitz chinesische danken dauernd daumen dementsprechend
demokratische distanz end entwickler erkrankung erlebnis erstens events gedichte gen geplante geschossen
gewachsen gleicher good grösstenteils hauptbahnhof interpretation jakob jünger keineswegs klavier konsequent
kräftig lokal luxemburg mac maler marken materialien merkmale motorrad music männliche ned niederlande
niedrigen night norwegen objekte panik phänomen prima programme reiner religiöse schokolade schreien
schröder schwieriger special typischen unabhängigkeit unbekannte verbreiten verfügen vermutet verteilung
voneinander wandern waschen welch werten wette wohnzimmer wuppertal zellen zusätzlichen à adler alice
angelegenheit angestellten anmeldung arbeitsplätze auffassung aufzunehmen ausgegangen ausschuss balkon
begegnet bereiten berichtete beschwerden bewahren bogen busse einzeln enorm entscheidende erbe erhöhte
erleichtert ermitteln ertragen etliche faust festgenommen fonds formuliert führenden führerschein gelandet
gepostet gestanden gestört geteilt getrunken gutachten güte hagen harald helfer hinblick holland how jazz
joe kader koffer kulturellen kurzfristig li lob luxus massnahme menschenrechte mi mitunter monats mächtig
nachgewiesen neuesten neustadt niedriger notwendige orf phil porsche preisen radfahrer ray reichweite rolf
rostock rücktritt schlafzimmer schnellen schönste si sollst soziales spanisch stadtteil stream symptome
treppe turm unbekannten untergebracht verbraucher verfolgung verluste verschwindet verwandten wenigsten
wesentliche woanders zugriff zuständigen zweitens albrecht aspekt ausgewählt aussenminister bande
bearbeitung bekannter ber beschäftigung bewerben bisherige boy butter bündnis dauerte dennis digitalen dom
down durchschnittliche eg eintracht engagiert ergab eric erkrankungen erwarte fabrik fehlende ferien fresse
gebrauchen gegenstand gegenstände gehörten gelbe gemerkt habs halbes handbuch haupt hinweisen hirn
interviews irgendeine japanische kammer kennengelernt konrad konzentration konzerte köpfe lg liegenden
längeren marcel massen mitteilung männlichen noten organisieren pfund profis rettung sam schiesst schlampe
schoss schreibtisch
`;
