namespace Server;

/// <summary>
/// What players have asked each other and nobody has answered yet. Each question ends once: by an answer, taken back, out of
/// time, when one of the two leaves or is taken up by something else, or by a newer one. Here alone it is decided whether one may ask
/// another.
/// </summary>
internal sealed class Questions(ParkServer server) : Feature(server)
{
    /// <summary>Who has said no may mean "not now"; who says it again isn't asked by the same person for a while.</summary>
    private const int WeightOfNo = 3;

    /// <summary>To whoever was blocked, the other one is simply never free.</summary>
    public static readonly Refusal Blocked = Facilities.IsBusy;
    private static readonly Refusal TooSoon = new("OBE-315", "the player has been asked a moment ago");

    private readonly List<Question> open = [];

    /// <summary>Nobody is asked the same twice in one breath, and in the long run only so often by the same person.</summary>
    private readonly Limit<(long From, long To, Type What)> breaths = new(server.Clock, TimeSpan.FromSeconds(0.5), atOnce: 1);
    private readonly Limit<(long From, long To)> asked = new(server.Clock, TimeSpan.FromSeconds(8), atOnce: 6);

    /// <summary>Asks, if one may; what it replaces is taken back.</summary>
    /// <param name="patience">How long there is to answer.</param>
    /// <returns>Why nobody is asked; none when they are.</returns>
    public Refusal? Ask(Question question, TimeSpan patience)
    {
        if (Ask(question.From.Uid, question.To.Uid, question.GetType()) is { } refusal) return refusal;
        End(question.Replaces, Denial.TakenBack, question.From);
        open.Add(question);
        Server.Clock.After(patience, () => End(question, Denial.Late));
        return null;
    }

    /// <summary>The same for a question that others keep.</summary>
    /// <param name="what">Whose kind of question it is.</param>
    public Refusal? Ask(long from, long to, Type what)
    {
        if (Server.Get<Company>().BlockedWith(from).Contains(to)) return Blocked;
        if (!breaths.Take((from, to, what)) || !asked.Take((from, to))) return TooSoon;
        if (Server.Find(from) is { } player) Server.Get<Companions>().StopAvoiding(player);
        return null;
    }

    /// <summary>Somebody says no.</summary>
    public void Refuse(Question question)
    {
        open.Remove(question);
        Refuse(question.From.Uid, question.To.Uid);
        question.Tell(Denial.Refused, question.To);
        Discourage(question);
    }

    /// <summary>The same for a question that others keep.</summary>
    public void Refuse(long from, long to) => asked.Add((from, to), WeightOfNo);

    /// <summary>Somebody says "not yet": the question stands, and they may soon be asked again.</summary>
    public void PutOff(Question question) => asked.Add((question.From.Uid, question.To.Uid));

    public IEnumerable<T> All<T>() where T : Question => open.OfType<T>();

    public T? Find<T>(Predicate<T> condition) where T : Question => open.OfType<T>().FirstOrDefault(question => condition(question));

    public bool Has<T>(Predicate<T> condition) where T : Question => Find(condition) is not null;

    /// <summary>The question that is answered now; it no longer stands. None when it has ended before.</summary>
    public T? Take<T>(Predicate<T> condition) where T : Question
    {
        var found = Find(condition);
        if (found is not null) open.Remove(found);
        return found;
    }

    /// <summary>
    /// Somebody goes along with who has asked them. Nobody else who has called them waits any longer; those who meet them there see it.
    /// </summary>
    /// <param name="isMet">Whether who has asked this meets them by it as well.</param>
    public void Follow<T>(T agreed, Predicate<T> isMet) where T : Question
    {
        open.Remove(agreed);
        Server.Get<Companions>().StopAvoiding(agreed.To);
        Server.Get<Ties>().Join(agreed.From.Uid, agreed.To.Uid, Tie.Called);
        foreach (var other in open.OfType<T>().Where(other => other.To == agreed.To).ToList())
            End(other, Denial.AgreedElsewhere, isMet(other) ? other.From : other.To);
    }

    /// <summary>Two go along with each other: what the one who agrees has asked the other is no longer open, and not refused.</summary>
    public void Settle(Question agreed)
    {
        Server.Get<Companions>().StopAvoiding(agreed.To);
        End(question => question.From == agreed.To && question.To == agreed.From, Denial.Busy, agreed.To);
    }

    public void End(Question question, Denial how, Player? by = null)
    {
        if (!open.Remove(question)) return;
        question.Tell(how, by);
        if (how is Denial.Late or Denial.TakenBack) Discourage(question);
    }

    public void End(Predicate<Question> condition, Denial how, Player? by = null)
    {
        foreach (var question in open.FindAll(condition)) End(question, how, by);
    }

    /// <summary>Ends all that somebody has asked, or was asked, for the place where they are.</summary>
    public void EndAll(Player player, Denial how) => End(question => question.Scene is not null && Concerns(question, player), how, player);

    public override void OnLeaving(Scene scene, Player player) =>
        End(question => question.Scene == scene && Concerns(question, player), Denial.Left, player);

    public override void OnLogout(Player player) => End(question => Concerns(question, player), Denial.Left, player);

    /// <summary>Has residents leave a player alone who has refused or ignored the invitation of one of them.</summary>
    private void Discourage(Question question)
    {
        if (question.From is Resident) Server.Get<Companions>().LeaveAlone(question.To);
    }

    private static bool Concerns(Question question, Player player) => question.From == player || question.To == player;
}
