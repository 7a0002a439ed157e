using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>The panel with the commands for the player's own dog in the park.</summary>
public sealed class UIPetSkill : Component
{
    private static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    /// <summary>An icon for each command. Icons of commands that the dog hasn't learned yet are grey.</summary>
    public Image[] m_SkillArray = [];
    public SceneObject m_Root;

    private List<Color> m_RecordColor = [];
    private int shownIn;

    public void OnClickCallBtn() => Command(CommandType.CtCall);

    public void OnClickSitBtn() => Command(CommandType.CtSitDown);

    public void OnClickCircleBtn() => Command(CommandType.CtTurn);

    public void OnClickHandshakeBtn() => Command(CommandType.CtHand);

    public void OnClickHandstandBtn() => Command(CommandType.CtUpend);

    public void OnClickTurnSomersaultBtn() => Command(CommandType.CtSomersault);

    protected override void OnStart()
    {
        m_RecordColor = [.. m_SkillArray.Select(icon => icon.Color)];
        m_Root.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, ShowSkills);
        EventDispatcher.Instance.AddListener<bool>(EventType.ParkDogOrderPanelUpdate, ShowPanel);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        EventDispatcher.Instance.AddListener<Vector3>(EventType.TouchClick, OnTouch);
        ShowSkills();
    }

    private static void Command(CommandType command)
    {
        if (PetDataManager.Instance.PetDogData is { } dog && DogLessons.Knows(dog.MaxRelationLevel, command))
            EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, command);
        else Util.ShowFlyText("该动作尚未解锁。");
    }

    private void ShowPanel(bool show)
    {
        m_Root.IsActive = show;
        shownIn = World.Time.Frame;
    }

    /// <summary>Hides the panel when the player taps anywhere. The tap that opened it doesn't count.</summary>
    private void OnTouch(Vector3 point)
    {
        if (shownIn != World.Time.Frame) m_Root.IsActive = false;
    }

    private void OnEnterScene(SceneType last) => m_Root.IsActive = false;

    private void ShowSkills()
    {
        if (PetDataManager.Instance.PetDogData is not { } dog) return;
        for (var i = 0; i < m_SkillArray.Length; i++)
            m_SkillArray[i].Color = DogLessons.Knows(dog.MaxRelationLevel, (CommandType)(i + 1)) ? m_RecordColor[i] : Gray;
    }
}
