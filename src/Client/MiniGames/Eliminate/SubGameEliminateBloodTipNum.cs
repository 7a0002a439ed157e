using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>Shows how much health a team loses during the current move.</summary>
public sealed class SubGameEliminateBloodTipNum : Component
{
    private const int MaxShownDamage = 999;

    /// <summary>Amounts of damage at which the number changes to its second, third and fourth colour.</summary>
    private static readonly int[] colorThresholds = [10, 26, 36];

    public Sprite[] _numSpriteArray = [];

    /// <summary>The digits of the damage: hundreds, tens and units.</summary>
    public Image[] _numImgArray = [];
    public Image _signImg;
    public Color[] _colors = [];

    private float _currentDamage;

    /// <summary>Adds to the damage of the current move, and shows the total.</summary>
    public void SetData(float addedDamage)
    {
        Object.IsActive = true;
        Transform.LocalScale = Vector3.One;
        _currentDamage += addedDamage;
        var number = (int)Math.Clamp(MathF.Round(_currentDamage, MidpointRounding.ToEven), 0, MaxShownDamage);
        int[] digits = [number / 100, number / 10 % 10, number % 10];
        bool[] counts = [number > 99, number > 9, true];
        var color = _colors[colorThresholds.Count(threshold => number >= threshold)];
        _signImg.Color = color;
        for (var i = 0; i < digits.Length; i++)
        {
            _numImgArray[i].Object.IsActive = counts[i];
            _numImgArray[i].Sprite = _numSpriteArray[digits[i]];
            _numImgArray[i].Color = color;
        }
    }

    protected override void OnEnable() =>
        EventDispatcher.Instance.AddListener<SCMatchThreeOperationEndPush>(EventType.OnSCMatchThreeOperationEndPush, HideWhenMoveEnds);

    protected override void OnDisable()
    {
        EventDispatcher.RemoveListenersOf(this);
        _currentDamage = 0;
    }

    private void HideWhenMoveEnds(SCMatchThreeOperationEndPush push) => Object.IsActive = false;
}
