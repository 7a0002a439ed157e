namespace Server;

/// <summary>
/// What players have asked each other and nobody has answered yet. Each question ends once: by an answer, taken back, out of
/// time, when one of the two leaves or is taken up by something else, or by a newer one.
/// </summary>
internal sealed class Questions(ParkServer server) : Feature(server)
{
    private readonly List<Question> open = [];

    /// <summary>Asks; what it replaces is taken back.</summary>
    /// <param name="patience">How long there is to answer.</param>
    public void Ask(Question question, TimeSpan patience)
    {
        End(question.Replaces, Denial.TakenBack, question.From);
        open.Add(question);
        Server.Clock.After(patience, () => End(question, Denial.Late));
    }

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
        foreach (var other in open.OfType<T>().Where(other => other.To == agreed.To).ToList())
            End(other, Denial.AgreedElsewhere, isMet(other) ? other.From : other.To);
    }

    /// <summary>Two go along with each other: what the one who agrees has asked the other is no longer open, and not refused.</summary>
    public void Settle(Question agreed) =>
        End(question => question.From == agreed.To && question.To == agreed.From, Denial.Busy, agreed.To);

    public void End(Question question, Denial how, Player? by = null)
    {
        if (open.Remove(question)) question.Tell(how, by);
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

    private static bool Concerns(Question question, Player player) => question.From == player || question.To == player;
}
