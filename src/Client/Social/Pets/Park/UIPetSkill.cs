/*
 * Turns button taps into dog commands, and colours the icons by what the dog has learned. OnStart
 * hides the panel and adds the listeners: PetDogInfoUpdate repaints the icons,
 * ParkDogOrderPanelUpdate shows or hides the panel, and a tap or a scene change hides it. The
 * buttons share GiveCommand, which checks the dog's highest relation level before it dispatches
 * the animation event.
 */
using CommandType = DefProto.PetHouse.Types.CommandType;

namespace Client;

/// <summary>The panel with the commands for the player's own dog in the park.</summary>
public sealed class UIPetSkill : Component
{
    private static readonly Color Gray = new(0.5f, 0.5f, 0.5f);

    /// <summary>An icon for each command. Icons of commands that the dog hasn't learned yet are grey.</summary>
    public Image[] m_SkillArray = [];
    public SceneObject m_Root;

    /// <summary>
    /// The icons' own colours, by the same index as m_SkillArray, so that a learned command can get
    /// its colour back.
    /// </summary>
    private List<Color> m_RecordColor = [];
    private int openedFrame;

    public void OnClickCallBtn() => GiveCommand(CommandType.CtCall);

    public void OnClickSitBtn() => GiveCommand(CommandType.CtSitDown);

    public void OnClickCircleBtn() => GiveCommand(CommandType.CtTurn);

    public void OnClickHandshakeBtn() => GiveCommand(CommandType.CtHand);

    public void OnClickHandstandBtn() => GiveCommand(CommandType.CtUpend);

    public void OnClickTurnSomersaultBtn() => GiveCommand(CommandType.CtSomersault);

    protected override void OnStart()
    {
        // Copy the colours before ShowLearnedCommands runs, because it overwrites them with grey.
        m_RecordColor = [.. m_SkillArray.Select(icon => icon.Color)];
        m_Root.IsActive = false;
        EventDispatcher.Instance.AddListener(EventType.PetDogInfoUpdate, ShowLearnedCommands);
        EventDispatcher.Instance.AddListener<bool>(EventType.ParkDogOrderPanelUpdate, SetPanelVisible);
        EventDispatcher.Instance.AddListener<SceneType>(EventType.EnterScene, OnEnterScene);
        EventDispatcher.Instance.AddListener<Vector3>(EventType.TouchClick, OnTouch);
        ShowLearnedCommands();
    }

    private static void GiveCommand(CommandType command)
    {
        if (PetDataManager.Instance.PetDogData is { } dog && DogLessons.HasLearnedCommand(dog.MaxRelationLevel, command))
            EventDispatcher.Instance.DispatchEvent(EventType.ParkDogAnimationPlay, command);
        else Util.ShowFlyText("该动作尚未解锁。");
    }

    private void SetPanelVisible(bool isVisible)
    {
        m_Root.IsActive = isVisible;
        openedFrame = World.Time.Frame;
    }

    /// <summary>Hides the panel when the player taps anywhere, but ignores the tap that opened it.</summary>
    private void OnTouch(Vector3 point)
    {
        if (openedFrame != World.Time.Frame) m_Root.IsActive = false;
    }

    private void OnEnterScene(SceneType previousScene) => m_Root.IsActive = false;

    private void ShowLearnedCommands()
    {
        if (PetDataManager.Instance.PetDogData is not { } dog) return;
        // Icon i stands for command i + 1, so the first icon is command 1. The order of
        // m_SkillArray must follow CommandType.
        for (var i = 0; i < m_SkillArray.Length; i++)
            m_SkillArray[i].Color = DogLessons.HasLearnedCommand(dog.MaxRelationLevel, (CommandType)(i + 1)) ? m_RecordColor[i] : Gray;
    }
}
