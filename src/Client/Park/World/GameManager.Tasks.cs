namespace Client;

/// <summary>
/// What holds the player: rides, games, ceremonies, questions about them. Several may at once, and each ends in its own time, or when
/// it is gone itself. Whoever is held stands where they are, and nobody calls them away.
/// </summary>
public sealed partial class GameManager
{
    /// <summary>Hands that have rested for so long aren't about to press something else than what opens by itself.</summary>
    private const float PauseTime = 2;

    /// <summary>Who does nothing for so long has time for whoever lives here.</summary>
    private const float RestTime = 4;

    /// <summary>Whoever has more news than this isn't listened to until the player has read some of it.</summary>
    private const int MostNews = 20;

    private readonly Dictionary<object, ScreenControls> tasks = [];
    private readonly List<(object About, Action Ask, bool IsCasual, bool IsNews)> questions = [];
    private Vector2 lastPointer;
    private double lastTouch = -PauseTime;
    private double lastDeed;

    /// <summary>Invitations to other scenes wait: the player is not free, or in a scene without them, or in none, as in a lobby.</summary>
    [NotASetting]
    public bool StopSceneInvitee { get => field || selfPlayer is null || IsOccupied || IsNeeded; set; }

    /// <summary>The player is in the world, and whoever calls them away from it has to wait until they are done.</summary>
    public bool IsOccupied => selfPlayer is not null && !(IsFree || (!IsHeld && UIRoot.Front is { LetsOthersCall: true }));

    /// <summary>The player can be asked something: nothing holds them, they read nothing and write nothing.</summary>
    public bool IsFree => !IsHeld && UIRoot.Front is null && UIManager.Instance.GetTopPopWindow() is null
        && World.Input.Focus is null or InputField { IsEmpty: true };

    public bool IsHeld => tasks.Count > 0;

    /// <summary>More holds the player than a window.</summary>
    public bool IsBusy => tasks.Keys.Any(task => task is not UIPopWindow);

    /// <summary>What the server is about to answer comes first, or the box to wait in would open over the question.</summary>
    private bool CanBeAsked => !GameService.Instance.IsAnswerDue && (IsFree || (!IsBusy && UIRoot.Front is { LetsOthersAsk: true }));

    private bool HandsRest => World.Time.RealNow - lastTouch >= PauseTime;

    /// <summary>Something holds the player until it ends.</summary>
    /// <param name="useless">What would do nothing meanwhile, and goes.</param>
    public void BeginTask(object task, ScreenControls useless = ScreenControls.None)
    {
        tasks[task] = useless;
        PutDogCommandsAway();
        ShowControls();
    }

    /// <summary>A window that stands for something in the world holds the player while it is open.</summary>
    public void Hold(UIPopWindow window) => BeginTask(window);

    public void EndTask(object task)
    {
        if (tasks.Remove(task)) ShowControls();
    }

    /// <summary>
    /// Opens what the player hasn't asked for: once they can be asked and their hands rest, so that it takes no press that was meant for
    /// something else. Who asked first comes first. What has become needless by then <see cref="TakeBack"/> drops.
    /// </summary>
    /// <param name="about">What <see cref="TakeBack"/> finds it by.</param>
    /// <param name="isCasual">It comes after all others, and only once the player has done nothing for a while.</param>
    /// <param name="isNews">It is for the player to know wherever they go meanwhile.</param>
    /// <param name="asker">Who waits for the answer, but not for long: a player who is busy hears of it at once.</param>
    public void AskWhenFree(object about, Action ask, bool isCasual = false, bool isNews = false, long asker = 0)
    {
        if (isNews && questions.Count(question => question.IsNews) >= MostNews) return;
        questions.Add((about, ask, isCasual, isNews));
        if (!isCasual && (!IsFree && !CanBeAsked || !HandsRest) && GetPlayer(asker) is { } friend)
            Util.ShowFlyText($"{friend.playerData.nick_name}邀请你一起玩，正在等你回答", 3)?.EndWhen(() => !Waits<object>(asked => asked == about));
    }

    /// <summary>Something like this has not been asked yet.</summary>
    public bool Waits<T>(Predicate<T> condition) => questions.Exists(question => question.About is T about && condition(about));

    /// <summary>Drops what has not been asked yet.</summary>
    public List<T> TakeBack<T>(Predicate<T> condition)
    {
        var taken = questions.Select(question => question.About).OfType<T>().Where(about => condition(about)).ToList();
        questions.RemoveAll(question => question.About is T about && taken.Contains(about));
        return taken;
    }

    /// <summary>
    /// Drops what a friend has taken back. Whoever has only read that this friend waits for an answer reads that it is over.
    /// </summary>
    public void TakeBack<T>(Predicate<T> condition, long asker)
    {
        var isTold = questions.Exists(question => !question.IsCasual && question.About is T about && condition(about));
        TakeBack(condition);
        if (isTold && GetPlayer(asker) is { } friend) Util.ShowFlyText($"{friend.playerData.nick_name}的邀请取消了", 3);
    }

    private void AskNext()
    {
        NoteDeeds();
        if (questions.Count == 0 || IsTravelling || IsGiving || !HandsRest || !CanBeAsked) return;
        var next = questions.Find(question => !question.IsCasual);
        if (next.Ask is null && World.Time.RealNow - lastDeed >= RestTime) next = questions[0];
        if (next.Ask is null) return;
        questions.Remove(next);
        next.Ask();
    }

    /// <summary>The player uses the mouse or a key; or walks, is led, reads a window, or is about to write.</summary>
    private void NoteDeeds()
    {
        var input = World.Input;
        if (input.IsAnyKeyDown || input.Touches.Count > 0 || input.Position != lastPointer) lastTouch = lastDeed = World.Time.RealNow;
        if (!IsFree || input.Focus is not null || selfPlayer is { IsWalking: true }) lastDeed = World.Time.RealNow;
        lastPointer = input.Position;
    }

    private void ShowControls()
    {
        var useless = ScreenControls.None;
        foreach (var away in tasks.Values) useless |= away;
        mainUI?.HideControls(useless);
    }
}
