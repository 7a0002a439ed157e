namespace Client;

/// <summary>Shows toasts below each other. Each toast disappears after its own duration.</summary>
public sealed class ToastTextQueue : UITopWindow<ToastTextQueue.Arg>, IClearable
{
    private const float MinDuration = 1;

    /// <summary>The maximum number of toasts on the screen. Any more are dropped.</summary>
    private const int MaxToasts = 12;

    /// <summary>The maximum number of toasts about gifts. There must be room for other messages, which the player needs more.</summary>
    private const int MaxGiftToasts = 6;

    public ToastText toastTextTemplate;
    public ToastGiftText toastGiftTextTemplate;

    private int toastCount;
    private bool closed;

    public enum TYPE
    {
        TEXT,
        GIFT,
    }

    /// <param name="hasTags">Whether the text contains colour tags. If so, pass players' names through
    /// <see cref="Util.EscapeTags"/>.</param>
    public static void ToastText(string msg, float duration, TYPE type = TYPE.TEXT, bool hasTags = false)
    {
        // Don't add the toast to a list that is about to be destroyed with its scene. Open a new list instead.
        if (SingletonStatic<ToastTextQueue>.Held is { Object.IsDying: false } queue) queue.AddToastText(msg, duration, type, hasTags);
        else
        {
            UIManager.Instance.OpenEffectWindow(
                UIDef.UIToastTextQueue, null, new Arg { msg = msg, duration = duration, type = type, hasTags = hasTags });
        }
    }

    public void AddToastText(string msg, float duration, TYPE type, bool hasTags = false)
    {
        if (toastCount == MaxToasts) return;
        if (type == TYPE.GIFT && Object.Children.Count(toast => toast.IsActive && toast.Get<ToastGiftText>() is not null) >= MaxGiftToasts)
            return;
        var template = type == TYPE.GIFT ? toastGiftTextTemplate : toastTextTemplate;
        var line = template.Object.CopyTo(Object).Get<ToastText>()!;
        line.Object.IsActive = true;
        line.textObj.HasTags = hasTags;
        line.textObj.Value = msg;
        line.SetDuration(MathF.Max(duration, MinDuration));
        toastCount++;
    }

    public void OnDestroyToast(ToastText toastText)
    {
        if (--toastCount == 0) Clear();
    }

    protected override void OnOpened(Arg? arg)
    {
        SingletonStatic<ToastTextQueue>.SetInstance(this);
        Object.SetParent(UIRoot.Instance.m_Notices);
        toastCount = 0;
        toastTextTemplate.Object.IsActive = toastGiftTextTemplate.Object.IsActive = false;
        if (arg is { } first) AddToastText(first.msg, first.duration, first.type, first.hasTags);
    }

    public bool HasCleared() => closed || !IsAlive;

    public void Clear()
    {
        if (HasCleared()) return;
        closed = true;
        Close();
        Release();
        if (SingletonStatic<ToastTextQueue>.IsObj(this)) SingletonStatic<ToastTextQueue>.Clear();
    }

    protected override void OnDestroy()
    {
        closed = true;
        if (SingletonStatic<ToastTextQueue>.IsObj(this)) SingletonStatic<ToastTextQueue>.Clear();
    }

    public sealed class Arg
    {
        public string msg = "";
        public float duration;
        public TYPE type;
        public bool hasTags;
    }
}
