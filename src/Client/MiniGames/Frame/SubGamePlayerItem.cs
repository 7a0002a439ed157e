/*
 * Shows one player's picture and name beside a toggle, and keeps the player's data so that
 * SubGamePlayerSelectPanel can read it back when it closes. The panel copies the row from a
 * template and then calls SetData; until then PlayerInfo is null and Uid is 0. The toggle is
 * listened to only while the component is enabled.
 */
namespace Client;

/// <summary>A player in the list of a <see cref="SubGamePlayerSelectPanel"/>.</summary>
public sealed class SubGamePlayerItem : Component
{
    public Image? _PlayerIcon;
    public Text? _PlayerNameTxt;
    public Toggle? _Toggle;

    private Action<bool>? _ActionCallBack;

    [NotASetting]
    public SubGamePlayerSelectPanel.PlayerInfo? PlayerInfo { get; private set; }

    [NotASetting]
    public long Uid { get; private set; }

    /// <param name="callback">Called when this player is selected. Its argument is always false.</param>
    public void SetData(string photoUrl, string name, long uid, Action<bool>? callback)
    {
        PlayerInfo = new SubGamePlayerSelectPanel.PlayerInfo { Url = photoUrl, Name = name, Uid = uid };
        _PlayerNameTxt?.Value = name;
        FormTeamDataManager.Instance.ShowHeadPic(_PlayerIcon, photoUrl);
        _ActionCallBack = callback;
        Uid = uid;
    }

    public bool IsSelect() => _Toggle is { IsOn: true };

    public void SetToggleState(bool isOn) => _Toggle?.IsOn = isOn;

    protected override void OnEnable() => _Toggle?.Changed.Add(OnToggleChanged);

    protected override void OnDisable() => _Toggle?.Changed.Remove(OnToggleChanged);

    private void OnToggleChanged(bool isOn)
    {
        // Only switching on calls back; a toggle that goes off stays silent.
        if (isOn) _ActionCallBack?.Invoke(false);
    }
}
