namespace Client;

/// <summary>Keeps track of what the player is busy with, and lets questions wait until the player is free.</summary>
public sealed partial class GameManager
{
    /// <summary>
    /// A window may open by itself only after this many seconds without input. Otherwise, the player could press one of its buttons by
    /// mistake.
    /// </summary>
    private const float InputPause = 2;

    /// <summary>How long the player must be inactive before residents may ask them something, in seconds.</summary>
    private const float InactivityTime = 4;

    /// <summary>The maximum number of messages that wait for the player. Further messages are dropped.</summary>
    private const int MaxWaitingMessages = 20;

    private readonly Dictionary<object, ScreenControls> tasks = [];
    private readonly List<(object About, Action Ask, bool IsCasual, bool IsNews, long Asker)> questions = [];
    private Vector2 lastPointerPosition;
    private double lastInputTime = -InputPause;
    private double lastActivityTime;

    /// <summary>Whether invitations to other scenes have to wait, for example because the player is busy.</summary>
    [NotASetting]
    public bool StopSceneInvitee { get => field || selfPlayer is null || IsOccupied || IsNeededInContest; set; }

    /// <summary>Whether the player is too busy to be invited to another scene.</summary>
    public bool IsOccupied => selfPlayer is not null && !(IsFree || (!HasTask && UIRoot.Front is { AllowsSceneInvitations: true }));

    /// <summary>Whether the player can be asked something. They mustn't be busy, have a window open, or be typing.</summary>
    public bool IsFree => !HasTask && UIRoot.Front is null && UIManager.Instance.GetTopPopWindow() is null
        && World.Input.Focus is null or InputField { IsEmpty: true };

    public bool HasTask => tasks.Count > 0;

    /// <summary>Whether the player is busy with something other than a window, for example a ride.</summary>
    public bool IsBusy => tasks.Keys.Any(task => task is not UIPopWindow);

    /// <summary>
    /// Whether a question can be shown now. It has to wait for open requests to the server, because a reply could open another window.
    /// </summary>
    private bool CanBeAsked =>
        !GameService.Instance.IsWaitingForAnswer && (IsFree || (!IsBusy && UIRoot.Front is { AllowsQuestions: true }));

    private bool HasStoppedInput => World.Time.RealNow - lastInputTime >= InputPause;

    /// <summary>Marks the player as busy until the task ends.</summary>
    /// <param name="hiddenControls">The parts of the main screen to hide in the meantime.</param>
    public void BeginTask(object task, ScreenControls hiddenControls = ScreenControls.None)
    {
        tasks[task] = hiddenControls;
        HideDogCommands();
        UpdateHiddenControls();
    }

    /// <summary>Marks the player as busy while a window is open.</summary>
    public void BeginWindowTask(UIPopWindow window) => BeginTask(window);

    public void EndTask(object task)
    {
        if (tasks.Remove(task)) UpdateHiddenControls();
    }

    /// <summary>Asks the player something, or shows them a message, as soon as they are free and have stopped pressing buttons.</summary>
    /// <param name="about">Identifies the question for <see cref="RemoveQuestions"/>.</param>
    /// <param name="isCasual">Whether the question can wait until there are no others, and the player has been inactive for a
    /// while.</param>
    /// <param name="isNews">Whether to keep the message when the player goes to another scene.</param>
    /// <param name="asker">The uid of the player who is waiting for the answer. A busy player is told at once who is waiting.</param>
    public void AskWhenFree(object about, Action ask, bool isCasual = false, bool isNews = false, long asker = 0)
    {
        if (isNews && questions.Count(question => question.IsNews) >= MaxWaitingMessages) return;
        questions.Add((about, ask, isCasual, isNews, asker));
        if (!isCasual && (!IsFree && !CanBeAsked || !HasStoppedInput) && GetPlayer(asker) is { } friend)
            Util.ShowFlyText($"{friend.playerData.nick_name}邀请你一起玩，正在等你回答", 3)?.RemoveWhen(
                () => !IsQuestionWaiting<object>(asked => asked == about));
    }

    /// <summary>Returns whether there is a matching question that the player hasn't been asked yet.</summary>
    public bool IsQuestionWaiting<T>(Predicate<T> condition) => questions.Exists(question => question.About is T about && condition(about));

    /// <summary>Removes matching questions that the player hasn't been asked yet. Returns what those questions were about.</summary>
    public List<T> RemoveQuestions<T>(Predicate<T> condition)
    {
        var removed = questions.Select(question => question.About).OfType<T>().Where(about => condition(about)).ToList();
        questions.RemoveAll(question => question.About is T about && removed.Contains(about));
        return removed;
    }

    /// <summary>Removes an invitation that has expired or was withdrawn. The player is told if they knew about it.</summary>
    public void RemoveEndedInvitation<T>(Predicate<T> condition, long asker)
    {
        var hasBeenTold = questions.Exists(question => !question.IsCasual && question.About is T about && condition(about));
        RemoveQuestions(condition);
        if (hasBeenTold && GetPlayer(asker) is { } friend) Util.ShowFlyText($"{friend.playerData.nick_name}的邀请取消了", 3);
    }

    private void AskNextQuestion()
    {
        UpdateActivityTimes();
        if (questions.Count == 0 || IsChangingScene || HasJustGivenGift || !HasStoppedInput || !CanBeAsked) return;
        // Friends come first. Otherwise, guests could keep their invitations waiting with one question after the other.
        var next = questions.Where(question => !question.IsCasual)
            .OrderByDescending(question => SocialSessionDataManager.Instance.IsFriend(question.Asker)).FirstOrDefault();
        if (next.Ask is null && World.Time.RealNow - lastActivityTime >= InactivityTime) next = questions[0];
        if (next.Ask is null) return;
        questions.Remove(next);
        next.Ask();
    }

    /// <summary>Stores when the player last used the mouse or keyboard, and when they were last active in any way.</summary>
    private void UpdateActivityTimes()
    {
        var input = World.Input;
        if (input.IsAnyKeyDown || input.Touches.Count > 0 || input.PointerPosition != lastPointerPosition)
            lastInputTime = lastActivityTime = World.Time.RealNow;
        if (!IsFree || input.Focus is not null || selfPlayer is { IsWalking: true }) lastActivityTime = World.Time.RealNow;
        lastPointerPosition = input.PointerPosition;
    }

    private void UpdateHiddenControls()
    {
        var hidden = ScreenControls.None;
        foreach (var controls in tasks.Values) hidden |= controls;
        mainUI?.HideControls(hidden);
    }
}
